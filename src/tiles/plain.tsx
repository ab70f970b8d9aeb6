import { tileKind } from './kind';

/** A name on a plate. */
export const plain = tileKind({
  read: () => undefined,
  Face: ({ component }) => <span class="tile-name B17M">{component.name}</span>,
  DeadFace: ({ component }) => <span class="tile-name B17M">{component.name}</span>,
});
