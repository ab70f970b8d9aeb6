import { expect, it } from 'vitest';
import { fakePlatform } from '../../platform/fake';
import { usesMqtt } from './versions';

fakePlatform();

it.each([
  [true, '3.1.0'],
  [true, '3.1.1'],
  [true, '4'],
  [true, 'dev'],
  [false, '3.0.9'],
  [false, '3.1'],
  [false, '3.1.0-beta'],
  [false, undefined],
])('talks MQTT (%s) to version %s', (expected, version) => {
  expect(usesMqtt(version, 'a')).toBe(expected);
});
