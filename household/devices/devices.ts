import { alarms } from './alarms';
import { covers } from './covers';
import type { Devices } from './device';
import { lights } from './lights';
import { media } from './media';
import { sensors } from './sensors';
import { switches } from './switches';

/** What everything in a home can do, by `base_type`. */
export const devices: Devices = {
  ...sensors,
  ...switches,
  ...lights,
  ...covers,
  ...alarms,
  ...media,
};
