import { expect, it } from 'vitest';
import { answer, fakePlatform } from '../platform/fake';
import type { HttpResponse } from '../platform/http';
import { MainScreen } from '../state/main-screen';
import { fetchHomes, fetchUser } from './account';
import { logout } from './leaving';
import { vuroIoSession } from './vuro-io-session';

it('signs out for good, whatever still comes for the one who was signed in', async () => {
  const { http, documents } = fakePlatform();
  const login = { 'set-cookie': 'sessionid=secret' };
  http.reply = () => answer(200, [{ id: 1, email: 'pia@a.test' }], login);
  await fetchUser();
  const late: ((response: HttpResponse) => void)[] = [];
  http.reply = () => new Promise((resolve) => late.push(resolve));
  const asking = [fetchUser(), fetchHomes({ signIn: false })].map((work) => work.catch(() => {}));
  await logout();
  for (const come of late) come(answer(200, [{ uid: 'a' }], { 'set-cookie': 'sessionid=renewed' }));
  await Promise.all(asking);
  expect(MainScreen.userInfo).toEqual([]);
  expect([...documents.files.keys()]).toEqual([]);
  http.reply = () => answer(200);
  await vuroIoSession().get('https://cloud.test/api/users/');
  expect(http.requests.at(-1)?.headers?.cookie).toBeUndefined();
});
