import { afterAll, beforeAll, expect, it } from 'vitest';
import { startApp } from './app';

let app: Awaited<ReturnType<typeof startApp>>;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());

it('shows every sheet in both themes', async () => {
  const { page, errors } = await app.openPhone({ width: 1400, height: 900 });
  await page.goto(new URL('/gallery.html', page.url()).href);
  const sheets = await page.getByRole('navigation').getByRole('link').allTextContents();
  expect(sheets).not.toEqual([]);
  for (const sheet of sheets) {
    await page.getByRole('link', { name: sheet, exact: true }).click();
    expect(await page.locator('.sheet').count()).toBe(2);
    const missing = page.locator('[data-missing]');
    expect(await missing.evaluateAll((icons) => icons.map((icon) => (icon as HTMLElement).dataset.missing))).toEqual(
      [],
    );
  }
  expect(errors).toEqual([]);
});

it('lets nothing run or load that comes in a text from outside', async () => {
  const { page } = await app.openPhone();
  await page.goto(new URL('/gallery.html', page.url()).href);
  const text = page.locator('.markdown').first();
  expect(await text.locator('strong').textContent()).toBe('0 to 100 %');
  expect(await text.locator('img, [onerror]').count()).toBe(0);
  const links = await text.locator('[href]').evaluateAll((all) => all.map((link) => link.outerHTML));
  expect(links).toEqual(['<a href="https://manual.test/" target="_blank" rel="noopener noreferrer">manual</a>']);
});
