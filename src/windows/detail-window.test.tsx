// @vitest-environment happy-dom
import { render } from 'preact';
import { act } from 'preact/test-utils';
import { expect, it } from 'vitest';
import { sendCommand } from '../hub/commands';
import { enterHomeWith } from '../hub/fake-hub';
import { fakePlatform } from '../platform/fake';
import { DetailWindow } from './detail-window';

it('tells that the hub takes its time over what the window shows already', async () => {
  const { clock } = fakePlatform();
  const { hub } = enterHomeWith({ id: 1, value: 'paused' });
  hub.outcome = new Promise(() => {});
  await act(() => render(<DetailWindow record={{ id: 1 }} close={() => {}} children={null} />, document.body));
  await act(() => void sendCommand(1, { play: [] }, { wish: { value: 'playing' } }));
  const isWaiting = () => document.querySelector('[role="progressbar"]') !== null;
  expect(isWaiting()).toBe(false);
  await act(() => clock.turn(6000));
  expect(isWaiting()).toBe(true);
});
