import { expect, it } from 'vitest';
import { readColourLight } from './colour-light';
import { readComponent, UnusableRecord } from './component';

const read = (value: unknown) => readColourLight(readComponent({ id: 1, name: 'Strip', alive: true, value }));

it.each([
  [{ is_on: true, active: 1, scenes: ['#000000', '#31D10832'] }, '#31d108'],
  [{ is_on: true, active: 0, scenes: ['#000000'] }, undefined],
  [{ is_on: true, active: 0, scenes: ['#00000000'] }, undefined],
  [{ is_on: true, active: 0, scenes: ['#000000FF'] }, '#ffffff'],
  [{ is_on: false, active: 9, scenes: [] }, undefined],
  [{ is_on: true, active: 7, scenes: ['#31D108'] }, undefined],
  [{}, undefined],
])('shows %j as %s', (value, colour) => {
  expect(read(value).colour).toBe(colour);
});

it.each([[80], [{ is_on: true, active: 0, scenes: ['red;background:url(x)'] }]])('can not show %j', (value) => {
  expect(() => read(value)).toThrow(UnusableRecord);
});
