import { useState } from 'preact/hooks';
import { ask, showView } from '../../state/layers';
import { Icon } from '../../ui/icon';
import { TextKey } from '../../ui/keys';
import { RingSlider } from '../../ui/ring-slider';
import { EditorWindow } from '../editor-window';
import { TimeWheels } from '../time-wheels';
import { type CustomEntry, type EditedThermostat, entriesIn, withEntry, withoutEntry } from './user-config';

const fewest = 2;

async function mayDelete(entries: readonly CustomEntry[]): Promise<boolean> {
  if (entries.length <= fewest) {
    void ask({ lead: 'Error!', message: "You can't delete 2 last settings!" });
    return false;
  }
  const answer = await ask({ lead: 'Delete', message: 'Sure you want to delete this setting?', left: 'Cancel' });
  return answer === 'Ok';
}

interface CustomEntriesProps {
  readonly thermostat: EditedThermostat;
  readonly entries: readonly CustomEntry[];
}

/** Targets by time of day. */
export function CustomEntries({ thermostat, entries }: CustomEntriesProps) {
  const { path } = thermostat.shown;
  /** What is there by then: the hub may tell of other changes while the user makes his. */
  const change = (edit: (entries: readonly CustomEntry[]) => readonly CustomEntry[]) =>
    thermostat.set([...path, 'custom'], edit(entriesIn(thermostat.setting.value, path)));

  const remove = async (entry: CustomEntry) => {
    if (await mayDelete(entries)) change((now) => withoutEntry(now, entry));
  };
  const edit = async (entry?: CustomEntry) => {
    const { min, max } = thermostat.limits;
    const first = entry ?? (['17:00', Math.round(min + max) / 2] as const);
    const edited = await showView<CustomEntry>(
      ({ close }) => <EntryEditor entry={first} limits={{ min, max }} close={close} />,
      thermostat.life,
    );
    if (edited) change((now) => withEntry(entry ? withoutEntry(now, entry) : now, edited));
  };
  return (
    <div class="time-entries">
      {entries.map((entry, index) => {
        const [time, target] = entry;
        return (
          <div key={`${index} ${time}`} class="plate time-entry">
            <button type="button" onClick={() => edit(entry)}>
              <Icon name="clock" />
              <span class="entry-time">{time.padStart(5, '0')}</span>
              <span class="entry-target">{target}°</span>
            </button>
            <button type="button" class="entry-delete" aria-label={`Delete ${time}`} onClick={() => remove(entry)}>
              <Icon name="x" weight="bold" />
            </button>
          </div>
        );
      })}
      {entries.length > 0 && <TextKey onClick={() => edit()}>Add New +</TextKey>}
    </div>
  );
}

interface EntryEditorProps {
  readonly entry: CustomEntry;
  readonly limits: { readonly min: number; readonly max: number };
  close(entry?: CustomEntry): void;
}

function EntryEditor({ entry: [oldTime, oldTarget], limits, close }: EntryEditorProps) {
  const [time, setTime] = useState(oldTime);
  const [target, setTarget] = useState(oldTarget);
  return (
    <EditorWindow label="Setting" save={() => close([time, target])} close={() => close()}>
      <TimeWheels time={time} onChange={setTime} />
      <RingSlider label="Target" {...limits} value={target} onChange={setTarget} />
    </EditorWindow>
  );
}
