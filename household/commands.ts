import type { Home } from './home';
import { noTimer, stamp } from './homes/components';
import type { ComponentData, Json, UserData } from './homes/records';

/** A command is carried out, or refused with a word of why. */
export type Outcome = { ok: true } | { ok: false; error: string };

type Effect = (component: ComponentData, args: Json[], home: Home) => Partial<ComponentData> | undefined;

const now = () => Date.now() / 1000;

/** Every channel of a switch, or its only one. */
const allChannels = (value: Json, on: boolean): Json => (Array.isArray(value) ? value.map(() => on) : on);

const timer = ({ meta }: ComponentData) => meta as typeof noTimer;

/** What many kinds share. */
const common: Readonly<Record<string, Effect>> = {
  poke: () => ({ alive: true }),
  turn_on: ({ value }) => ({ value: allChannels(value, true) }),
  turn_off: ({ value }) => ({ value: allChannels(value, false) }),
  toggle: ({ value }) => ({ value: Array.isArray(value) ? value.map((channel) => !channel) : !value }),
  set_timer: (component, [end, event]) => ({
    meta: {
      ...timer(component),
      timer_to: end as number,
      timer_left: 0,
      timer_start: stamp(now()),
      timer_event: (event ?? 'toggle') as string,
    },
  }),
  pause_timer: (component) => ({
    meta: { ...timer(component), timer_to: 0, timer_left: stamp(timer(component).timer_to - now()) },
  }),
  resume_timer: (component) => ({
    meta: { ...timer(component), timer_to: stamp(now() + timer(component).timer_left), timer_left: 0 },
  }),
  stop_timer: (component) => ({ meta: { ...timer(component), ...noTimer } }),
};

/** `send` by kind; a kind that isn't here takes no value yet. */
const sends: Readonly<Record<string, Effect>> = {
  switch: (_component, [value]) => (typeof value === 'boolean' ? { value } : undefined),
  'switch-double': channels,
  'switch-triple': channels,
  'switch-quadruple': channels,
  'switch-quintuple': channels,
  button: (_component, [value]) => (typeof value === 'string' ? { value } : undefined),
};

function channels({ value: old }: ComponentData, [value]: Json[]): Partial<ComponentData> | undefined {
  const fits = Array.isArray(value) && value.length === (old as Json[]).length;
  return fits && value.every((channel) => typeof channel === 'boolean') ? { value } : undefined;
}

export function runCommand(home: Home, user: UserData, id: number, method: string, args: Json[]): Outcome {
  const component = home.component(id);
  if (!component || !home.mayRead(user, component)) return { ok: false, error: 'Not found.' };
  if (home.asSeenBy(user, component).read_only)
    return { ok: false, error: 'You do not have permission to perform this action.' };
  const effect = method === 'send' ? sends[component.base_type] : common[method];
  if (!effect || !component.controller_methods.includes(method))
    return { ok: false, error: `${component.name} can not do "${method}".` };
  const changes = effect(component, args, home);
  if (!changes) return { ok: false, error: `${component.name} does not take ${JSON.stringify(args)}.` };
  home.change(id, changes);
  return { ok: true };
}
