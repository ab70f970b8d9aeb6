import { expect, it } from 'vitest';
import { fakePlatform, settle } from '../platform/fake';
import { enterHomeWith, hearQuestions } from './fake-hub';
import { fetchUsers } from './users';

it('learns the roles while a picture is still on its way', async () => {
  fakePlatform();
  const { home } = enterHomeWith();
  const asked = hearQuestions(home);
  void fetchUsers(home);
  await settle();
  await asked[0]!.reply({ results: [{ id: 3, email: 'mira', avatar: { url: '/media/3.png', last_change: 1 } }] });
  const roles = asked.find(({ request }) => request.endsWith('/users/roles/'));
  await roles?.reply({ results: [{ id: 1, name: 'Admin' }] });
  expect([...home.roles.keys()]).toEqual(['1']);
});
