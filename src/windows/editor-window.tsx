import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { Dialog } from '../ui/dialog';
import { TextKey } from '../ui/keys';
import { Spinner } from '../ui/signs';
import { CloseCross } from './detail-window';

interface EditorWindowProps {
  /** What is edited. */
  readonly label: string;
  readonly children: ComponentChildren;
  /** What is edited is being saved already, from elsewhere. */
  readonly isBusy?: boolean;
  /**
   * May take its time: meanwhile nothing can be edited, only left. Where it answers whether that was saved, the window
   * closes or stays by itself.
   */
  save(): unknown;
  close(): void;
}

/** Takes the place of a window for a while, to edit one thing of many. Its cross leads back there. */
export function EditorWindow({ label, children, isBusy = false, save, close }: EditorWindowProps) {
  const state = useSignal<'idle' | 'saving' | 'refused'>('idle');
  const isSaving = isBusy || state.value === 'saving';
  const submit = async () => {
    if (isBusy || state.value === 'saving') return;
    state.value = 'saving';
    let isSaved: unknown = false;
    try {
      isSaved = await save();
      if (isSaved === true) close();
    } finally {
      state.value = isSaved === false ? 'refused' : 'idle';
    }
  };
  return (
    <Dialog label={label} class="detail-window editor-window" onDismiss={close} onSubmit={submit}>
      <div class="window-body" inert={isSaving}>
        {children}
      </div>
      <footer>
        {isSaving ? (
          <Spinner />
        ) : (
          <TextKey type="submit" class={state.value === 'refused' ? 'alarm' : ''}>
            Save
          </TextKey>
        )}
        <CloseCross label="Back" close={close} />
      </footer>
    </Dialog>
  );
}
