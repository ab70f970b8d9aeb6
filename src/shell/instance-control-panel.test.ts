import { expect, it } from 'vitest';
import { InstanceRouter } from '../hub/instance-router';
import { connectHub } from '../hub/open-hub';
import { fakePlatform } from '../platform/fake';
import { MainScreen } from '../state/main-screen';
import { InstanceControlPanelState } from './instance-control-panel';

it('is connected only while somebody looks', () => {
  const { life } = fakePlatform();
  const router = new InstanceRouter(MainScreen.openHome('a'), { slug: 'a', remote_address: 'hub.test' });
  connectHub(router);
  const panel = new InstanceControlPanelState();
  panel.start();
  life.tell('hidden');
  // The network comes back in the user's pocket.
  life.tell('online');
  expect(router.stopped).toBe(true);
  life.tell('shown');
  expect(router.stopped).toBe(false);
  panel.dispose();
  MainScreen.closeHome();
});
