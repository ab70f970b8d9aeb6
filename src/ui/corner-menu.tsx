import type { ComponentChildren } from 'preact';
import { useFirstFocus } from './level';
import './corner-menu.css';

interface CornerMenuProps {
  readonly label: string;
  readonly children: ComponentChildren;
  /** Where the window is to which it belongs; without one it lies in the corner of the screen. */
  readonly over?: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;
  onDismiss(): void;
}

/** A menu in the upper right corner. A touch beside it closes it. */
export function CornerMenu({ label, over, children, onDismiss }: CornerMenuProps) {
  const menu = useFirstFocus();
  const place = over && {
    left: `${over.left}px`,
    top: `${over.top}px`,
    width: `${over.width}px`,
    height: `${over.height}px`,
  };
  return (
    <div class={`corner-place ${over ? 'over-window' : ''}`}>
      <button type="button" class="veil" tabIndex={-1} aria-label="Close" onClick={onDismiss} />
      <div class="corner" style={place}>
        <div ref={menu} class="window corner-menu" role="menu" aria-label={label} tabIndex={-1}>
          <div>{children}</div>
        </div>
      </div>
    </div>
  );
}
