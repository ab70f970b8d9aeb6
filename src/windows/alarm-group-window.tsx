import { HubIcon } from '../ui/hub-icon';
import { AlarmMembers } from './alarm-members';
import { DetailWindow, type WindowProps } from './detail-window';
import './alarm-group-window.css';

export function AlarmGroupWindow({ component, close }: WindowProps) {
  const { record, icon, isAlive, value, config } = component;
  const status = isAlive ? String(value) : '';
  return (
    <DetailWindow
      record={record}
      worksAway
      sign={
        <span class={`well medallion group ${status}`}>
          <HubIcon slug={icon} active={status === 'armed' || status === 'breached'} />
        </span>
      }
      subtitle="Belonging components"
      close={close}
    >
      <div class="group-members">
        <AlarmMembers ids={Array.isArray(config.components) ? config.components : []} />
      </div>
    </DetailWindow>
  );
}
