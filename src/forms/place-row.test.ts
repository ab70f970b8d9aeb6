import { expect, it } from 'vitest';
import { placeIn } from '../base/places';
import { placeText } from './place-row';

it.each([
  [51.50072919999999, -0.12462540000000001, '51.5007291, -0.1246254'],
  [-33.868812345, 1.2345678e-7, '-33.868812, 0.00000012'],
  [10.5, 0, '10.5, 0'],
])('writes the place %f %f so that it can be read again', (latitude, longitude, text) => {
  expect(placeText({ latitude, longitude })).toBe(text);
  expect(placeIn(text)).toEqual({ latitude: Number(text.split(',')[0]), longitude: Number(text.split(',')[1]) });
});

it('finds no place in other texts', () => {
  for (const text of ['', '52.1', 'here, there', '-122.4, 37.8', undefined]) expect(placeIn(text)).toBe(undefined);
});
