import { expect, it } from 'vitest';
import { readAudioPlayer, secondsToMinAndSec } from './audio-player';
import { readComponent, UnusableRecord } from './component';

const read = (value: unknown, meta: object) =>
  readAudioPlayer(readComponent({ id: 1, name: 'Player', alive: true, value, meta: { volume: 46, ...meta } }));

it.each([
  ['playing', { position: 146.2, duration: 240 }, 146.2 / 240, '2:26'],
  ['playing', { position: 300, duration: 240 }, 1, '5:00'],
  ['playing', { position: 5 }, 1, '0:05'],
  ['playing', { position: 5, duration: 0 }, 0, '0:05'],
  ['playing', {}, 0, ''],
  ['paused', { position: 146.2, duration: 240 }, 0, ''],
  [null, { position: 5 }, 0, ''],
])('%s at %j has come to %d', (value, meta, progress, position) => {
  expect(read(value, meta)).toMatchObject({ progress, position, isPlaying: value === 'playing' });
});

it('can not be shown without a volume, or with another value', () => {
  expect(() => read('playing', { volume: 4.5 })).toThrow(UnusableRecord);
  expect(() => read(5, {})).toThrow('Expected value type "String", received "5".');
});

it('writes minutes and seconds', () => {
  expect([59, 60, 3599].map(secondsToMinAndSec)).toEqual(['0:59', '1:00', '59:59']);
});
