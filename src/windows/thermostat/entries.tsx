import { useState } from 'preact/hooks';
import { timeText } from '../../base/time-text';
import { ask } from '../../state/layers';
import { Icon } from '../../ui/icon';
import { TextKey } from '../../ui/keys';
import { RingSlider } from '../../ui/ring-slider';
import { Wheel } from '../../ui/wheel';
import { InnerPage } from '../inner-page';
import { type CustomEntry, type EditedThermostat, withEntry, withoutEntry } from './user-config';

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
  /** The place of the entry that is edited; a new one has the place after the last. */
  const [edited, setEdited] = useState<number>();
  const remove = async (index: number) => {
    if (await mayDelete(entries)) thermostat.setEntries(withoutEntry(thermostat.shown.entries, index));
  };
  if (edited !== undefined) {
    const save = (entry: CustomEntry) => {
      thermostat.setEntries(withEntry(withoutEntry(entries, edited), entry));
      setEdited(undefined);
    };
    const { min, max } = thermostat.limits;
    const entry = entries[edited] ?? ['17:00', Math.round(min + max) / 2];
    return <EntryEditor entry={entry} limits={{ min, max }} save={save} close={() => setEdited(undefined)} />;
  }
  return (
    <div class="time-entries">
      {entries.map(([time, target], index) => (
        <div key={`${index} ${time}`} class="plate time-entry">
          <button type="button" onClick={() => setEdited(index)}>
            <Icon name="clock" />
            <span class="entry-time">{time.padStart(5, '0')}</span>
            <span class="entry-target">{target}°</span>
          </button>
          <button type="button" class="entry-delete" aria-label={`Delete ${time}`} onClick={() => remove(index)}>
            <Icon name="x" weight="bold" />
          </button>
        </div>
      ))}
      {entries.length > 0 && <TextKey onClick={() => setEdited(entries.length)}>Add New +</TextKey>}
    </div>
  );
}

interface EntryEditorProps {
  readonly entry: CustomEntry;
  readonly limits: { readonly min: number; readonly max: number };
  save(entry: CustomEntry): void;
  close(): void;
}

function EntryEditor({ entry: [time, oldTarget], limits, save, close }: EntryEditorProps) {
  const [hours, minutes] = time.split(':').map(Number);
  const [hour, setHour] = useState(hours!);
  const [minute, setMinute] = useState(minutes!);
  const [target, setTarget] = useState(oldTarget);
  return (
    <InnerPage save={() => save([timeText(hour, minute), target])} close={close}>
      <div class="time-wheels">
        <Wheel label="Hour" count={24} value={hour} onChange={setHour} />
        <span class="A40BI">:</span>
        <Wheel label="Minute" count={60} value={minute} onChange={setMinute} />
      </div>
      <RingSlider label="Target" {...limits} value={target} onChange={setTarget} />
    </InnerPage>
  );
}
