import type { Effect } from './devices/device';
import { timers } from './devices/timers';
import type { Home } from './home';
import type { Json, UserData } from './homes/records';

/** A command is carried out, or refused with a word of why. */
export type Outcome = { ok: true } | { ok: false; error: string };

const refused = (error: string): Outcome => ({ ok: false, error });

const secondsToWake = 2;

/** What every kind can do. */
const common: Readonly<Record<string, Effect>> = {
  ...timers,
  poke({ id }, _args, home) {
    home.later(`wake ${id}`, secondsToWake, () => home.change(id, { alive: true }));
    return {};
  },
};

/** Does what a user asks of a component, if it may and can be done. */
export function runCommand(home: Home, user: UserData, id: number, method: string, args: Json[]): Outcome {
  const component = home.component(id);
  if (!component || !home.mayRead(user, component)) return refused('Not found.');
  if (home.asSeenBy(user, component).read_only) return refused('You do not have permission to perform this action.');
  const effect = home.effect(component, method) ?? common[method];
  if (!effect || !component.controller_methods.includes(method))
    return refused(`${component.name} can not do "${method}".`);
  const changes = effect(component, args, home);
  if (!changes) return refused(`${component.name} does not take ${JSON.stringify(args)}.`);
  home.change(id, changes, user.name);
  return { ok: true };
}
