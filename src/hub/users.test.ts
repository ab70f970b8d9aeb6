import { expect, it } from 'vitest';
import { fakePlatform, settle } from '../platform/fake';
import { enterHomeWith, hearQuestions } from './fake-hub';
import { fetchUsers } from './users';

it('learns the roles whatever becomes of the pictures', async () => {
  fakePlatform();
  const { home } = enterHomeWith();
  const asked = hearQuestions(home);
  void fetchUsers(home);
  const users = ['mira', 'otto'].map((email) => ({ email, avatar: { url: `/${email}.png` } }));
  await asked[0]!.reply({ results: users });
  await asked[1]!.reply({ results: [{ id: 1, name: 'Admin' }] });
  expect(home.roles.size).toBe(1);
  await asked[2]!.fail();
  await asked[3]!.reply(new Uint8Array(1));
  await settle();
  expect([...home.avatars.keys()]).toEqual(['otto']);
});
