import { afterEach, expect, it, vi } from 'vitest';
import { enterHost } from './tunnel';

afterEach(() => vi.unstubAllGlobals());

it('calls no password wrong that nobody has looked at', async () => {
  const enterWith = (status: number) => {
    vi.stubGlobal('fetch', async () => new Response('', { status }));
    return enterHost('seven steps');
  };
  expect([await enterWith(200), await enterWith(403)]).toEqual([true, false]);
  await expect(enterWith(502)).rejects.toThrow('502');
});
