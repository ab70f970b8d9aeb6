import { expect, it } from 'vitest';
import { shownValue } from './history-value';

const warm = { current_temp: 19.52, target_temp: 21 };
const colour = (scene: unknown) => ({ active: 1, scenes: ['#000000', scene] });

it.each<[type: string, value: unknown, shown: object, more?: object]>([
  ['switch-single', true, { lines: ['ON'] }],
  ['switch-double', [true, false], { lines: ['[ON, OFF]'] }],
  ['knob', 60, { lines: ['60%'] }],
  ['knob', 0.35, { lines: ['0.35'] }, { config: { min: 0, max: 1 } }],
  ['slides', { position: 49.6 }, { lines: ['Position: 50'] }],
  ['alarm-clock', { in_alarm: false }, { lines: ['false'] }],
  ['numeric-sensor', 21.456, { lines: ['21.46°'] }, { value_units: 'C' }],
  ['numeric-sensor', 21.456, { lines: ['21.46lux_level'] }, { value_units: 'lux_level' }],
  ['numeric-sensor', 5, { lines: ['5.00'] }],
  [
    'numeric-sensor',
    [
      ['temperature', 19.68, 'C'],
      ['humidity', 46.2, '%'],
      ['real_feel', 19, 'C'],
    ],
    { lines: ['19.7°, 46 %'] },
    { base_type: 'multi-sensor' },
  ],
  [
    'numeric-sensor',
    [
      ['temperature', null, 'C'],
      ['humidity', null, '%'],
    ],
    { lines: ['--°, --%'] },
    { base_type: 'multi-sensor' },
  ],
  ['alarm-group', 'pending-arm', { lines: ['Pending'] }],
  [
    'multi-sensor',
    [
      ['Air', 21.44, 'Celsius'],
      ['CO2', 612.4, 'ppm'],
      ['Light', 3, 'lux_level'],
      ['Door', true],
      ['Left', 'soon', 'min'],
    ],
    { lines: ['Air: 21.4°', 'CO2: 612ppm', 'Light: 3.0lux', 'Door: ON', 'Left: soonmin'] },
  ],
  [
    'air-quality',
    [
      ['AQI', 2],
      ['TVOC', 120.5, 'ppb'],
      ['CO2', 1, 'ppm'],
    ],
    { lines: ['AQI: 2', 'TVOC: 120.5ppb'] },
  ],
  ['air-quality', [['TVOC', null, 'ppb']], { lines: ['TVOC: ---ppb'] }],
  ['watering', { status: 'running', program_progress: 5 }, { lines: ['status: running', 'program_progress: 5'] }],
  ['thermostat', { ...warm, heating: true }, { lines: ['Actual: 19.5°', 'Target: 21.0°'], works: 'Heating' }],
  ['thermostat', { ...warm, cooling: true }, { lines: ['Actual: 19.5°', 'Target: 21.0°'], works: 'Cooling' }],
  ['thermostat', warm, { lines: ['Actual: 19.5°', 'Target: 21.0°'], works: '--' }],
  ['rgb-light', colour('#31D108FF'), { lines: ['#31D108FF'], colour: '#31D108' }],
  ['rgb-light', { ...colour('#31D108'), is_on: false }, { lines: ['#31D108', 'OFF'], colour: '#31D108' }],
  ['rgb-light', colour('#000000FF'), { lines: ['#000000FF'], colour: '#ffffff' }],
  ['rgb-light', colour('red;x:url(//a)'), { lines: ['red;x:url(//a)'], colour: '' }],
  ['a kind of tomorrow', { on: [1, null] }, { lines: ['{on: [1, null]}'] }],
])('%s: %j', (type, value, shown, more) => {
  expect(shownValue(value, { app_widget: { type }, ...more })).toEqual(shown);
});

it.each([
  'switch-single',
  'switch-double',
  'knob',
  'blinds',
  'alarm-clock',
  'numeric-sensor',
  'multi-sensor',
  'air-quality',
  'watering',
  'thermostat',
  'rgb-light',
])('%s shows a value of an odd shape as text', (type) => {
  const linesOf = (value: unknown) => shownValue(value, { app_widget: { type } }).lines;
  expect([null, 'lost', ['lost']].map(linesOf)).toEqual([['null'], ['lost'], ['[lost]']]);
});
