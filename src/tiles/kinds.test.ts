import { expect, it } from 'vitest';
import { groups } from '../../gallery/tiles/groups';
import { widgets } from '../../household/homes/components';
import { devices } from '../simulation/devices/devices';
import { kinds } from './kinds';

const specimens = groups.flatMap((group) => group.specimens.map(([, record]) => record));
const forgotten = (isThere: (type: string) => boolean) => [...kinds.keys()].filter((type) => !isThere(type));

it('has every kind of tile where it can be tried', () => {
  expect({
    'no row in household/homes/components': forgotten((type) => widgets.includes(type)),
    'no specimen in gallery/tiles': forgotten((type) => specimens.some(({ app_widget }) => app_widget.type === type)),
    'no device in simulation/devices': [
      ...new Set(specimens.map(({ base_type }) => base_type).filter((base) => !devices[base])),
    ],
  }).toEqual({
    'no row in household/homes/components': [],
    'no specimen in gallery/tiles': [],
    'no device in simulation/devices': [],
  });
});
