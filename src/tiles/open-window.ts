import { mayCommand } from '../hub/commands';
import { Layers, type WindowName } from '../state/layers';

/** Opens the window in which a component is set, for whoever may. */
export function openWindow(id: string | number, window: WindowName) {
  if (mayCommand(id)) void Layers.show('component', { id: String(id), window });
}
