import { afterAll, afterEach, beforeAll, it } from 'vitest';
import { openHome, signIn, startApp } from './app';

let app: Awaited<ReturnType<typeof startApp>>;
beforeAll(async () => {
  app = await startApp();
});
afterEach(() => app.household.reset());
afterAll(() => app.close());

it('lets the house know who is there, once he has agreed', async () => {
  const { phone } = app.household;
  phone.permission = 'open';
  const { page } = await app.openPhone();
  await signIn(page);
  await openHome(page, 'Alder House');
  phone.carry('52.2, 5.2');
  await page.getByText('Location access for home/away automation').waitFor();
  await page.getByRole('button', { name: 'Allow' }).click();
  await page.locator('.away[title="Mira Tolvan"]').waitFor();
  phone.carry();
  await page.locator('[title="Mira Tolvan"]:not(.away)').waitFor();
});
