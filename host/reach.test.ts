import { expect, it } from 'vitest';
import { createReach } from './reach';

it.each([
  ['https://hub.test/api/', 'hub.test:443'],
  ['http://hub.test/', 'hub.test:80'],
  ['wss://hub.test:8443/mqtt/', 'hub.test:8443'],
  ['wss://[fe80::1]/mqtt/', 'fe80::1:443'],
])('looks for %s at %s', async (address, expected) => {
  let asked = '';
  const reach = createReach({
    async locate(hostAndPort) {
      asked = hostAndPort;
      return 'refused';
    },
  });
  await expect(reach(new URL(address))).rejects.toThrow('refused');
  expect(asked).toBe(expected);
});
