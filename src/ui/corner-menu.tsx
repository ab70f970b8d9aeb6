import type { ComponentChildren } from 'preact';
import './corner-menu.css';

/** A menu in the upper right corner. A touch beside it closes it. */
export function CornerMenu({
  label,
  children,
  onDismiss,
}: {
  label: string;
  children: ComponentChildren;
  onDismiss(): void;
}) {
  return (
    <div class="corner-place">
      <button type="button" class="veil" tabIndex={-1} aria-label="Close" onClick={onDismiss} />
      <div class="window corner-menu" role="menu" aria-label={label}>
        <div>{children}</div>
      </div>
    </div>
  );
}
