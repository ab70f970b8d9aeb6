import type { ComponentChildren } from 'preact';
import { Dialog } from '../ui/dialog';
import { TextKey } from '../ui/keys';
import { CloseCross } from './detail-window';

interface EditorWindowProps {
  /** What is edited. */
  readonly label: string;
  readonly children: ComponentChildren;
  save(): void;
  close(): void;
}

/** Takes the place of a window for a while, to edit one thing of many. Its cross leads back there. */
export function EditorWindow({ label, children, save, close }: EditorWindowProps) {
  return (
    <Dialog label={label} class="detail-window" onDismiss={close} onSubmit={save}>
      {children}
      <footer>
        <TextKey type="submit">Save</TextKey>
        <CloseCross label="Back" close={close} />
      </footer>
    </Dialog>
  );
}
