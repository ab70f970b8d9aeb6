import { component as c, type SpecimenGroup } from './specimens';

const limits = {
  value_units: '°C',
  config: {
    limits: [
      { name: 'HOT', value: '30' },
      { name: 'COMFORT', value: '25' },
      { name: 'COLD', value: '20' },
    ],
  },
};

export const graphs: readonly SpecimenGroup[] = [
  {
    title: 'Graph',
    specimens: [
      ['graph', c(500, 'Temperature', 'numeric-sensor-graph', 'climate', null, 23, limits)],
      ['dead', c(502, 'Temperature', 'numeric-sensor-graph', 'climate', null, 23, { ...limits, alive: false })],
      ['no limits', c(501, 'Temperature', 'numeric-sensor-graph', 'climate', null, 23)],
    ],
  },
];
