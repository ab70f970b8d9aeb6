import { expect, it } from 'vitest';
import { fakePlatform, settle } from '../platform/fake';
import { enterHomeWith } from './fake-hub';
import { fetchIcons } from './icons';

it('fetches the pictures of a large home without taking the whole line for them', async () => {
  fakePlatform();
  const icons = Array.from({ length: 300 }, (_, at) => ({
    slug: `i${at}`,
    default: `/${at}.svg`,
    active: `/${at}a.svg`,
  }));
  const { home } = enterHomeWith(...icons.map(({ slug }, id) => ({ id, icon: slug })));
  const headers = new Map<string, string[]>();
  let underWay = 0;
  let most = 0;
  home.hub.ask = async (_method, url) => {
    if (url.startsWith('/core/icons/')) return { statusCode: 200, url, headers, data: { results: icons } };
    most = Math.max(most, ++underWay);
    await settle();
    underWay--;
    return { statusCode: 200, url, headers, data: new Uint8Array() };
  };
  await fetchIcons(home);
  expect([...home.icons!.values()].filter((icon) => icon.default && icon.active)).toHaveLength(300);
  // The host carries 200 requests at once, and refuses more.
  expect(most).toBeLessThan(150);
});
