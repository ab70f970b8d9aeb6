import type { FunctionComponent } from 'preact';
import { isRecord } from '../base/values';
import type { Layer } from '../state/layers';
import { shownComponent } from '../state/wishes';
import { type Component, readComponent } from '../tiles/component';
import { Boundary } from '../ui/boundary';
import { Dialog } from '../ui/dialog';
import { Icon } from '../ui/icon';
import { AlarmGroupWindow } from './alarm-group-window';
import { KnobWindow } from './knob-window';
import { ThermostatWindow } from './thermostat/thermostat-window';

export interface WindowProps {
  /** As it is now, with what the user has asked for: a window follows the hub like a tile. */
  readonly component: Component;
  close(): void;
}

/** Which window opens for which kind of component. */
const windows = new Map<string, FunctionComponent<WindowProps>>([
  ['alarm-group', AlarmGroupWindow],
  ['knob', KnobWindow],
  ['thermostat', ThermostatWindow],
]);

export function ComponentWindow({ layer }: { layer: Layer<'component'> }) {
  const record = shownComponent(layer.given.id);
  const close = () => layer.close();
  const type = isRecord(record?.app_widget) ? String(record.app_widget.type) : '';
  const Window = windows.get(type);
  if (!record || !Window) return <Unexpected error="the component is gone." close={close} />;
  return (
    <Boundary place={`window ${type}`} instead={(error) => <Unexpected error={String(error)} close={close} />}>
      <Window component={readComponent(record)} close={close} />
    </Boundary>
  );
}

function Unexpected({ error, close }: { error: string; close(): void }) {
  return (
    <Dialog label="Error" onDismiss={close}>
      <p class="dialog-message alarm B17M">Unexpected app error: {error}</p>
      <footer>
        <button type="button" class="close-cross" aria-label="Close" onClick={close}>
          <Icon name="x" weight="bold" />
        </button>
      </footer>
    </Dialog>
  );
}
