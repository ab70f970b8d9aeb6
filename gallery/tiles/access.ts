import { armed, breached, component as c, dead, minutesAgo, type SpecimenGroup } from './specimens';

const modes = {
  config: {
    states: [
      { slug: 'holiday', name: 'Holiday mode', icon: 'globe' },
      { slug: 'home', name: 'At home', icon: 'sun' },
    ],
  },
};

export const access: readonly SpecimenGroup[] = [
  {
    title: 'Gate',
    specimens: [
      ['closed', c(200, 'Garage door', 'gate', 'other', 'garage', 'closed', minutesAgo(120))],
      ['open', c(201, 'Garage door', 'gate', 'other', 'garage', 'open', minutesAgo(0.1))],
      ['breached, opening', c(202, 'Yard gate', 'gate', 'other', 'warehouse', 'closed_moving', breached)],
      ['dead', c(203, 'Yard gate', 'gate', 'other', 'warehouse', 'closed', dead)],
    ],
  },
  {
    title: 'Script',
    specimens: [
      ['stopped', c(210, 'Night light automation', 'script', 'lighting', 'moon', 'stopped', minutesAgo(2160))],
      ['running', c(211, 'Night light automation', 'script', 'lighting', 'moon', 'running', minutesAgo(0.05))],
      ['finished, armed', c(212, 'Good night', 'script', 'lighting', 'moon', 'finished', armed)],
      ['failed', c(213, 'Good morning', 'script', 'lighting', 'sun', 'error')],
    ],
  },
  {
    title: 'Lock',
    specimens: [
      [
        'locked, armed',
        c(220, 'Main door lock', 'lock', 'security', 'lock', 'locked', {
          ...armed,
          battery_level: 53,
          ...minutesAgo(11),
        }),
      ],
      ['unlocked', c(221, 'Main door lock', 'lock', 'security', 'lock', 'unlocked', minutesAgo(0.1))],
      ['unlocking', c(222, 'Main door lock', 'lock', 'security', 'lock', 'unlocking', minutesAgo(0))],
      ['fault', c(223, 'Back door to the winter garden', 'lock', 'security', 'lock', 'fault')],
      ['dead', c(224, 'Shed', 'lock', 'security', 'lock', 'locked', dead)],
    ],
  },
  {
    title: 'Mode',
    specimens: [
      ['mode', c(230, 'Mode selection', 'state-select', 'other', 'globe', 'holiday', { ...modes, ...minutesAgo(33) })],
      ['unknown', c(231, 'Mode selection', 'state-select', 'other', 'globe', 'party', modes)],
    ],
  },
];
