import { isRecord, type JsonRecord } from '../base/values';
import { platform } from '../platform/platform';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import type { IconName } from '../ui/icon';

type SpecialComponent = 'weather' | 'indoor_climate_sensor' | 'main_alarm_group';

/** One of the three components that the hub's settings single out for the header. */
const special = (key: SpecialComponent): JsonRecord | undefined =>
  MainScreen.componentsMap.get(String(InstanceControlPanel.hubSettings[key]));

const degrees = (value: unknown) => (typeof value === 'number' ? `${value.toFixed(0)}°` : undefined);

const oldestWeatherMs = 30 * 60_000;

export interface Weather {
  readonly temperature: string;
  readonly icon: IconName;
}

/** The weather outside, unless nobody knows it any more. */
export function weatherNow(): Weather | undefined {
  if (MainScreen.demoMode) return { temperature: '26°', icon: 'cloud-sun' };
  const record = special('weather');
  const value = isRecord(record?.value) ? record.value : {};
  const ageMs = platform.clock.now() - Number(record?.last_change) * 1000;
  const temperature = degrees(isRecord(value.main) ? value.main.temp : undefined);
  if (!temperature || !(ageMs < oldestWeatherMs)) return undefined;
  const [first] = Array.isArray(value.weather) ? value.weather : [];
  return { temperature, icon: weatherIcon(isRecord(first) ? String(first.icon) : '') };
}

const skies = new Map<string, readonly [day: IconName, night: IconName]>([
  ['01', ['sun', 'moon']],
  ['02', ['cloud-sun', 'cloud-moon']],
  ['03', ['cloud', 'cloud']],
  ['04', ['cloud', 'cloud']],
  ['09', ['cloud-rain', 'cloud-rain']],
  ['10', ['cloud-rain', 'cloud-rain']],
  ['11', ['cloud-lightning', 'cloud-lightning']],
  ['13', ['cloud-snow', 'cloud-snow']],
  ['50', ['cloud-fog', 'cloud-fog']],
]);

/** Codes are two digits and `d` or `n`. */
const weatherIcon = (code: string): IconName =>
  (skies.get(code.slice(0, 2)) ?? skies.get('02')!)[code.endsWith('n') ? 1 : 0];

/** The temperature at home, from a plain sensor or from one that tells several things. */
export function insideTemperature(): string {
  if (MainScreen.demoMode) return '23°';
  const { base_type, value } = special('indoor_climate_sensor') ?? {};
  const reading =
    base_type === 'multi-sensor' && Array.isArray(value)
      ? value.find((row) => Array.isArray(row) && row[0] === 'temperature')?.[1]
      : value;
  return degrees(reading) ?? '-°';
}

export interface AlarmLock {
  readonly icon: 'lock' | 'lock-open';
  readonly status: 'armed' | 'disarmed' | 'breached';
}

export function alarmLock(): AlarmLock | undefined {
  if (MainScreen.demoMode) return { icon: 'lock-open', status: 'disarmed' };
  const status = special('main_alarm_group')?.value;
  if (status !== 'armed' && status !== 'disarmed' && status !== 'breached') return undefined;
  return { icon: status === 'disarmed' ? 'lock-open' : 'lock', status };
}

/** Who is shown in the header: first whoever is signed in, then the others who belong to the home. */
export function headerUsers(): JsonRecord[] {
  const [signedIn] = MainScreen.userInfo;
  if (!signedIn) return [];
  const { usersMap } = InstanceControlPanel;
  const me = usersMap.get(String(signedIn.email));
  const others = [...usersMap.values()].filter((user) => user !== me);
  return [...(me ? [me] : []), ...others]
    .filter(({ is_active, role }) => is_active === true && (role ?? null) !== null)
    .slice(0, 5);
}
