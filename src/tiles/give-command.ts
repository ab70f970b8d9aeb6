import { type ControllerCommand, type SendOptions, sendCommand } from '../hub/sender';
import { platform } from '../platform/platform';
import { Banners } from '../state/banners';
import { Wishes } from '../state/wishes';
import type { Component } from './component';

const wakingMs = 3000;

/** Whether the user may command it. If he may not, he is told. */
export function mayCommand({ isReadOnly }: Component): boolean {
  if (isReadOnly) Banners.show('warning', 'Permission denied');
  return isReadOnly === false;
}

/** Sends what a tap on a tile asks for, if the user may. */
export function giveCommand(component: Component, command: ControllerCommand, options?: SendOptions) {
  if (mayCommand(component)) void sendCommand(component.id, command, options);
}

/** Tries to wake a component that the hub doesn't reach, where that can be tried. */
export function poke(component: Component) {
  if (!component.canPoke || !mayCommand(component)) return;
  void sendCommand(component.id, { poke: [] });
  Wishes.set(component.id, { changes: {}, isLate: true });
  platform.clock.after(wakingMs, () => Wishes.delete(component.id));
}
