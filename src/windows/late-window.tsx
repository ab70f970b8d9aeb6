import type { ComponentChildren } from 'preact';
import { Dialog } from '../ui/dialog';
import { CloseCross } from './detail-window';

/** Stands in a window's place until that is loaded. */
export function LateWindow({ children, close }: { readonly children: ComponentChildren; close(): void }) {
  return (
    <Dialog label="Loading" class="detail-window" onDismiss={close}>
      {children}
      <footer>
        <CloseCross close={close} />
      </footer>
    </Dialog>
  );
}
