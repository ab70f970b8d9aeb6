import type { ComponentChildren } from 'preact';
import type { JsonRecord } from '../base/values';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { Dialog } from '../ui/dialog';
import { HubIcon } from '../ui/hub-icon';
import { Icon } from '../ui/icon';
import './detail-window.css';

interface DetailWindowProps {
  /** The component that the window is about. */
  readonly record: JsonRecord;
  /** Stands before the name; without it the component's icon does. */
  readonly sign?: ComponentChildren;
  /** Stands below the name; without it the room does. */
  readonly subtitle?: string;
  /** At the right of the name. */
  readonly menu?: ComponentChildren;
  readonly children: ComponentChildren;
  /** At the left of the closing row. */
  readonly foot?: ComponentChildren;
  close(): void;
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** Opens over the page for one thing in the home. */
export function DetailWindow({ record, sign, subtitle, menu, children, foot, close }: DetailWindowProps) {
  const { name, icon, zone } = record;
  const room = InstanceControlPanel.zonesMap?.get(String(zone))?.name;
  return (
    <Dialog label={text(name)} class="detail-window" onDismiss={close}>
      <header>
        {sign ?? <HubIcon slug={text(icon) || undefined} active />}
        <div>
          <h2 class="A40L">{text(name)}</h2>
          <p class="A17L">{subtitle ?? text(room)}</p>
        </div>
        {menu}
      </header>
      {children}
      <footer>
        {foot}
        <button type="button" class="close-cross" aria-label="Close" onClick={close}>
          <Icon name="x" weight="bold" />
        </button>
      </footer>
    </Dialog>
  );
}
