import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import type { Question } from '../state/layers';
import { TextKey } from './keys';
import { Markdown } from './markdown';
import './dialog.css';

interface DialogProps {
  readonly label: string;
  readonly children: ComponentChildren;
  readonly class?: string;
  onDismiss(): void;
}

/** A window over a veil, whose touch dismisses it. Whoever opened it is back in focus afterwards. */
export function Dialog({ label, children, class: extra = '', onDismiss }: DialogProps) {
  const window = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const before = document.activeElement;
    window.current?.focus({ preventScroll: true });
    return () => before instanceof HTMLElement && before.focus();
  }, []);
  return (
    <div class="dialog-place">
      <button type="button" class="veil" tabIndex={-1} aria-label="Close" onClick={onDismiss} />
      <div
        ref={window}
        class={`window dialog ${extra}`}
        role="dialog"
        aria-modal="true"
        aria-label={label}
        tabIndex={-1}
      >
        <div>{children}</div>
      </div>
    </div>
  );
}

/** Asks, and answers with the label of the key that was pressed. */
export function QuestionDialog({ question, close }: { question: Question; close(answer?: string): void }) {
  const { lead, message, left, middle, right = 'Ok', isAlarm, isMarkdown } = question;
  const key = (label: string | undefined, look = '') =>
    label && (
      <TextKey class={look} onClick={() => close(label)}>
        {label}
      </TextKey>
    );
  return (
    <Dialog label={lead ?? message} onDismiss={() => close()}>
      {isMarkdown ? (
        <Markdown text={message} />
      ) : (
        <p class="dialog-message B22L">
          {lead && <b class="B22M">{lead}</b>}
          {message}
        </p>
      )}
      <div class="dialog-keys">
        {key(left, isAlarm ? 'alarm' : '')}
        <span />
        {key(middle)}
        {key(right, right === 'Delete' ? 'alarm' : '')}
      </div>
    </Dialog>
  );
}
