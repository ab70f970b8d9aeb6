import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { fetchUsers } from '../src/hub/users';
import { Banners } from '../src/state/banners';
import { closeHome, currentHome } from '../src/state/home';
import { UsersPageState } from '../src/users/users-page';
import { openHome, signIn, startWorld, until } from './world';

let world: Awaited<ReturnType<typeof startWorld>>;

beforeAll(async () => {
  world = await startWorld();
  await signIn(world.household);
});
afterAll(() => world.household.close());

beforeEach(async () => {
  await openHome('inst-alder');
  await fetchUsers(currentHome());
});
afterEach(() => {
  closeHome();
  world.household.reset();
});

it('changes what somebody may do, as far as the hub agrees', async () => {
  const page = new UsersPageState(currentHome());
  const { users } = world.household.alder.home.data;
  const of = (name: string) => page.others.find((user) => user.name === name)!;
  page.change(of('Pia Weld'), { role: 4, is_active: false });
  await until(() => currentHome().users.get('pia@alder.test')?.role === 4);
  expect(users.find(({ name }) => name === 'Pia Weld')).toMatchObject({ role: 4, is_active: false });

  users.find(({ name }) => name === 'Mira Tolvan')!.role = 2;
  page.change(of('Pia Weld'), { role: 1 });
  expect(of('Pia Weld').role).toBe(1);
  await until(() => of('Pia Weld').role === 4);
  expect(Banners.shown.at(-1)?.text).toContain('You can not give this role.');
});
