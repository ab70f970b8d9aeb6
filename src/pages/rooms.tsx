import { InstanceControlPanel, type ZoneEntry } from '../state/instance-control-panel';
import { Tile } from '../tiles/tile';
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
          <Tile key={component} id={String(component)} />
        ))}
      </div>
    </section>
  );
}
