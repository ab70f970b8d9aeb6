// @vitest-environment happy-dom
import { render } from 'preact';
import { act } from 'preact/test-utils';
import { expect, it, vi } from 'vitest';
import { Toggle } from './choices';

it.each([
  ['turns the switch whose cap it has taken across the middle', {}, [[true]]],
  ['turns nothing back that the hub has turned meanwhile', { checked: true }, []],
  ['turns nothing that nobody may touch any more', { disabled: true }, []],
])('a finger %s', async (_case, meanwhile, told) => {
  const onChange = vi.fn();
  const draw = (change: object) =>
    act(() => render(<Toggle label="Light" checked={false} onChange={onChange} {...change} />, document.body));
  await draw({});
  const toggle = document.querySelector('button')!;
  toggle.setPointerCapture = () => {};
  toggle.getBoundingClientRect = () => new DOMRect(0, 0, 60, 34);
  const touch = (type: string, clientX: number) =>
    act(() => void toggle.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX })));
  await touch('pointerdown', 20);
  await touch('pointermove', 40);
  await draw(meanwhile);
  await touch('pointerup', 40);
  expect(onChange.mock.calls).toEqual(told);
});
