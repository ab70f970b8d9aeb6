import type { Devices } from './device';
import { switches } from './switches';

/** What everything in a home can do, by `base_type`. */
export const devices: Devices = {
  ...switches,
};
