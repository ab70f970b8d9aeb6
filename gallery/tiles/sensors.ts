import { armed, arming, breached, component as c, dead, disarmed, minutesAgo, type SpecimenGroup } from './specimens';

const climate = { base_type: 'multi-sensor' };

const climateOf = (temperature: number, humidity: number, realFeel: number) => [
  ['temperature', temperature, 'C'],
  ['humidity', humidity, '%'],
  ['real_feel', realFeel, 'C'],
];

const airOf = (level: number, tvoc: number, co2: number) => [
  ['AQI (UBA)', level, ''],
  ['TVOC', tvoc, 'ppb'],
  ['CO2', co2, 'ppm'],
];

const outside = { config: { icon_1: 'water', icon_2: 'temperature-half', icon_3: 'user-secret' } };

const energy = [
  ['Power', 1840, 'W'],
  ['Today', 7.4, 'kWh'],
  ['Solar', 2210, 'W'],
  ['Battery', 64, '%'],
  ['Feeding in', true],
];

export const sensors: readonly SpecimenGroup[] = [
  {
    title: 'Binary sensor',
    specimens: [
      [
        'detected',
        c(100, 'Motion sensor', 'binary-sensor', 'security', 'eye', true, { ...minutesAgo(0), ...disarmed }),
      ],
      [
        'quiet, armed',
        c(101, 'Hall motion', 'binary-sensor', 'security', 'eye', false, {
          ...minutesAgo(5),
          ...armed,
          battery_level: 30,
        }),
      ],
      [
        'breached',
        c(102, 'Kitchen motion', 'binary-sensor', 'security', 'eye', true, { ...minutesAgo(2), ...breached }),
      ],
      [
        'arming',
        c(103, 'Flood sensor', 'binary-sensor', 'security', 'water', false, {
          ...minutesAgo(21_600),
          ...arming,
          battery_level: 8,
        }),
      ],
      ['dead', c(104, 'Garage motion', 'binary-sensor', 'security', 'eye', true, { ...minutesAgo(5760), ...dead })],
    ],
  },
  {
    title: 'Numeric sensor',
    specimens: [
      [
        'lux',
        c(110, 'Light sensor', 'numeric-sensor', 'climate', 'brightness', 832, {
          ...minutesAgo(11),
          value_units: 'lux',
          battery_level: 70,
        }),
      ],
      [
        'temperature',
        c(111, 'Temperature', 'numeric-sensor', 'climate', 'thermometer', 21.57, {
          ...minutesAgo(14),
          value_units: 'C',
        }),
      ],
      [
        'climate',
        c(112, 'Climate sensor', 'numeric-sensor', 'climate', 'thermometer', climateOf(18.6, 62.4, 19.2), {
          ...climate,
          battery_level: 30,
        }),
      ],
      ['per cent', c(113, 'Humidity', 'numeric-sensor', 'climate', 'water', 58.4, { value_units: '%' })],
      ['many digits', c(114, 'Air pressure', 'numeric-sensor', 'climate', 'fan', 101_325, { value_units: 'Pascal' })],
      ['dead', c(115, 'Cellar', 'numeric-sensor', 'climate', 'thermometer', -12.5, { ...dead, value_units: 'C' })],
      [
        'climate, breached',
        c(116, 'Server room', 'numeric-sensor', 'climate', 'thermometer', climateOf(41.2, 20, 43.6), {
          ...climate,
          ...breached,
        }),
      ],
    ],
  },
  {
    title: 'Readings and air',
    specimens: [
      [
        'readings',
        c(
          120,
          'Outside multi sensor',
          'multi-sensor',
          'climate',
          'stream',
          [
            ['Humidity', 48, '%'],
            ['Temperature', 26.4, 'C'],
            ['Real feel', 24.3, 'C'],
          ],
          outside,
        ),
      ],
      [
        'four readings, dead',
        c(121, 'Energy from the roof of the barn', 'multi-sensor', 'other', 'brightness', energy.slice(0, 4), {
          ...dead,
        }),
      ],
      ['five readings', c(122, 'Energy', 'multi-sensor', 'other', 'brightness', energy)],
      ['air', c(130, 'Air quality', 'air-quality', 'climate', 'fan', airOf(2, 182, 640))],
      ['bad air', c(131, 'Workshop behind the old garage', 'air-quality', 'climate', 'fan', airOf(5, 2400, 2150))],
      ['dead', c(132, 'Air quality', 'air-quality', 'climate', 'fan', airOf(2, 182, 640), dead)],
    ],
  },
];
