import { access } from './access';
import { alarms } from './alarms';
import { climate } from './climate';
import { covers } from './covers';
import type { Devices } from './device';
import { irrigation } from './irrigation';
import { lights } from './lights';
import { media } from './media';
import { sensors } from './sensors';
import { switches } from './switches';

/** What everything in a home can do, by `base_type`. */
export const devices: Devices = {
  ...sensors,
  ...climate,
  ...irrigation,
  ...switches,
  ...access,
  ...lights,
  ...covers,
  ...alarms,
  ...media,
};
