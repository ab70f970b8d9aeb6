import { groupsFollow } from './devices/alarms';
import type { Effect } from './devices/device';
import { devices } from './devices/devices';
import { runTimer, timerOf } from './devices/timers';
import { stamp } from './homes/components';
import type { ComponentData, HomeData, Json, UserData } from './homes/records';

/** Told to the app as it happens; everything else makes it fetch the record again. */
const live = ['value', 'meta', 'alive', 'arm_status', 'battery_level'] as const;

/** What of a component has a history: its value, and how it takes part in alarms. */
type Remembered = 'value' | 'arm_status';

/** What it was from a time on, and who made it so. */
export interface Moment {
  readonly date: number;
  readonly user: string | null;
  readonly value: Json;
}

const mostMoments = 200;
const secondsBetweenMoments = 5;

/** What the hub publishes: under whose name, and to whom. */
interface News {
  readonly topic: string;
  readonly payload: { [key: string]: Json };
  readonly mayRead: (user: UserData) => boolean;
}

/** One home as it is now. Whatever changes moves the right stamp, once, and is told at once. */
export class Home {
  readonly data: HomeData;
  readonly #listeners = new Set<(news: News) => void>();
  readonly #plans = new Map<string, NodeJS.Timeout>();
  readonly #past = new Map<string, readonly Moment[]>();
  #lastStamp = 0;

  constructor(data: HomeData) {
    this.data = data;
    groupsFollow(this);
  }

  get usesMqtt() {
    return this.data.version === 'dev' || Number(this.data.version.split('.')[0]) >= 3;
  }

  listen(run: (news: News) => void) {
    this.#listeners.add(run);
    return () => this.#listeners.delete(run);
  }

  component(id: number): ComponentData | undefined {
    return this.data.components.find((component) => component.id === id);
  }

  user(email: string): UserData | undefined {
    return this.data.users.find((user) => user.email === email && user.is_active);
  }

  mayRead(user: UserData, { zone }: Pick<ComponentData, 'zone'>) {
    return !user.only_zones || user.only_zones.includes(zone);
  }

  /** The component as this user gets it. */
  asSeenBy(user: UserData, component: ComponentData): ComponentData {
    return { ...component, read_only: component.read_only || Boolean(user.read_only?.includes(component.id)) };
  }

  /** Plans something. A newer plan of the same name takes its place. */
  later(name: string, seconds: number, run: () => void) {
    this.stop(name);
    const timer = setTimeout(() => {
      this.#plans.delete(name);
      run();
    }, seconds * 1000);
    this.#plans.set(name, timer);
  }

  stop(name: string) {
    clearTimeout(this.#plans.get(name));
    this.#plans.delete(name);
  }

  /** Lets everything begin what it does by itself. */
  live() {
    for (const component of this.data.components) {
      const { timer_to } = timerOf(component);
      if (timer_to) runTimer(this, component, timer_to);
      devices[component.base_type]?.live?.(component, this);
    }
  }

  close() {
    for (const name of [...this.#plans.keys()]) this.stop(name);
  }

  effect({ base_type }: ComponentData, method: string): Effect | undefined {
    return devices[base_type]?.commands?.[method];
  }

  /** Has a component do something without anybody asking, as a timer or a script would. */
  run(id: number, method: string, args: Json[] = []) {
    const component = this.component(id);
    const changes = component && this.effect(component, method)?.(component, args, this);
    if (changes) this.change(id, changes);
  }

  /** What happened to a component since the household began, the present last. */
  past(component: ComponentData, key: Remembered): readonly Moment[] {
    const asItWas = { date: component.last_change, user: null, value: component[key] };
    return this.#past.get(`${component.id} ${key}`) ?? [asItWas];
  }

  /** Changes a component as something in the home would, or a user, with the stamps that belong to it. */
  change(id: number, changes: Partial<ComponentData>, user: string | null = null) {
    const component = this.component(id);
    if (!component) throw new Error(`There is no component ${id}`);
    const keys = Object.keys(changes) as (keyof ComponentData)[];
    if (!keys.length) return;
    const payload: News['payload'] = { obj_pk: id };
    const now = this.#stamp();
    const dirty: { [key: string]: Json } = {};
    for (const key of keys) {
      if ((live as readonly string[]).includes(key)) payload[key] = changes[key] as Json;
      else dirty[key] = changes[key] as Json;
    }
    for (const key of ['value', 'arm_status'] as const) {
      const value = changes[key];
      if (value === undefined) continue;
      const past = this.past(component, key).slice(-mostMoments);
      const last = past.at(-1)!;
      // A cover on its way, or a lock that turns, goes on with what somebody began.
      const goesOn = user === null && now - last.date < secondsBetweenMoments;
      const moment = goesOn ? { ...last, date: now, value } : { date: now, user, value };
      this.#past.set(`${id} ${key}`, [...(goesOn ? past.slice(0, -1) : past), moment]);
    }
    Object.assign(component, changes);
    if (Object.keys(payload).length > 1) payload.last_change = component.last_change = now;
    if (Object.keys(dirty).length) {
      payload.last_modified = component.last_modified = now;
      payload.dirty_fields = dirty;
    }
    this.#tell(`Component/${id}`, payload, (user) => this.mayRead(user, component));
  }

  add(component: ComponentData) {
    this.data.components.push(component);
    this.#zoneChanged(component.zone);
    this.tellRights();
  }

  remove(id: number) {
    const component = this.component(id);
    if (!component) return;
    this.data.components.splice(this.data.components.indexOf(component), 1);
    this.#zoneChanged(component.zone);
    this.tellRights();
  }

  changeUser(id: number, changes: Partial<UserData>) {
    const user = this.data.users.find((one) => one.id === id);
    if (!user) throw new Error(`There is no user ${id}`);
    Object.assign(user, changes, { last_seen: this.#stamp() });
    const { at_home, phone_on_charge, last_seen } = user;
    this.#tell(`InstanceUser/${id}`, { obj_pk: id, at_home, phone_on_charge, last_seen });
  }

  /** Nobody hears of it: the app asks when its page is opened. */
  notify(severity: string, title: string, body: string) {
    const { notifications } = this.data;
    const id = 1 + Math.max(0, ...notifications.map((one) => one.id));
    notifications.unshift({ id, severity, title, body, datetime: this.#stamp(), archived: false });
  }

  /** Asks everybody to look again at what he may see. */
  tellRights() {
    this.#tell('perms-changed', {});
  }

  /** Zones stand in this order from now on; those that aren't named come last. */
  reorderZones(ids: readonly number[]) {
    const { zones } = this.data;
    const before = [...zones];
    const placeOf = ({ id }: { id: number }) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
    zones.sort((one, other) => placeOf(one) - placeOf(other));
    for (const [at, { id }] of zones.entries()) if (before[at]!.id !== id) this.#zoneChanged(id);
  }

  #zoneChanged(id: number) {
    const zone = this.data.zones.find((one) => one.id === id)!;
    zone.last_modified = this.#stamp();
    this.#tell(`Zone/${id}`, { obj_pk: id, name: zone.name, last_modified: zone.last_modified });
  }

  #tell(topic: string, payload: News['payload'], mayRead: News['mayRead'] = () => true) {
    for (const run of this.#listeners) run({ topic, payload, mayRead });
  }

  /** Now, but never the same stamp twice. */
  #stamp() {
    this.#lastStamp = Math.max(stamp(Date.now() / 1000), stamp(this.#lastStamp + 0.000001));
    return this.#lastStamp;
  }
}
