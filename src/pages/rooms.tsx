import { isRecord } from '../base/values';
import { InstanceControlPanel, type ZoneEntry } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import './rooms.css';

/** Every room with what is in it. */
export function RoomsScreen() {
  return (
    <div class="rooms">
      {InstanceControlPanel.zoneList.map((zone) => (
        <Room key={zone[0]} zone={zone} />
      ))}
    </div>
  );
}

function Room({ zone: [id, components] }: { zone: ZoneEntry }) {
  const name = InstanceControlPanel.zonesMap?.get(String(id))?.name;
  return (
    <section>
      <h2 class="A40L">{String(name ?? '')}</h2>
      <div class="tiles">
        {components.map((component) => (
          <Plate key={component} id={String(component)} />
        ))}
      </div>
    </section>
  );
}

/** A component's name on a plate of its tile's size. */
function Plate({ id }: { id: string }) {
  const record = MainScreen.componentsMap.get(id);
  if (!record || (record.show_in_app === false && !InstanceControlPanel.showHiddenComponents)) return null;
  const widget = isRecord(record.app_widget) ? record.app_widget : {};
  const [width, height] = Array.isArray(widget.size) ? widget.size : [2, 1];
  return (
    <div class="tile" style={{ '--w': width, '--h': height }}>
      <div class={`plate ${record.alive === false ? 'dead' : ''}`}>
        <span class="B17M">{String(record.name ?? '')}</span>
      </div>
    </div>
  );
}
