// @vitest-environment happy-dom
import { render } from 'preact';
import { act } from 'preact/test-utils';
import { expect, it } from 'vitest';
import { fakePlatform } from '../platform/fake';
import { platform } from '../platform/platform';
import { Age } from './tile-texts';

it('tells the age of the newest change', async () => {
  fakePlatform();
  const now = platform.clock.now() / 1000;
  await act(() => render(<Age since={now - 7200} />, document.body));
  expect(document.body.textContent).toBe('2 hours ago');
  await act(() => render(<Age since={now - 5} />, document.body));
  expect(document.body.textContent).toBe('5 sec ago');
});
