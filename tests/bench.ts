// How fast the app is with a thousand components. Every figure stands beside the time of a fixed calculation in the
// same browser, so that runs on different machines can be compared.
import type { CDPSession, Page } from 'playwright-core';
import { openHome, signIn, startApp } from './app';

const components = 1000;
const runs = 5;

const figures = new Map<string, number[]>();
const note = (name: string, value: number) => figures.set(name, [...(figures.get(name) ?? []), value]);

/** Runs in the page: notes when tiles appear, and when a change of one has been painted. */
function watchPage() {
  const since = () => performance.timeOrigin + performance.now();
  const bench = { first: 0, last: 0, count: 0, painted: 0 };
  Object.assign(window, { bench });
  const afterPaint = (run: () => void) =>
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = run;
      port2.postMessage(0);
    });
  new MutationObserver(() => {
    const count = document.getElementsByClassName('tile').length;
    if (count !== bench.count) {
      bench.count = count;
      afterPaint(() => {
        bench.first ||= performance.now();
        bench.last = performance.now();
      });
    } else
      afterPaint(() => {
        bench.painted = since();
      });
  }).observe(document, { childList: true, subtree: true, attributes: true, characterData: true });
}

const bench = (page: Page) =>
  page.evaluate(() => (window as unknown as { bench: Record<'first' | 'last' | 'count' | 'painted', number> }).bench);

/** Seconds that the page has spent in scripts so far, and other totals. */
async function metrics(devtools: CDPSession) {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return (name: string) => metrics.find((one) => one.name === name)?.value ?? 0;
}

async function measure(page: Page, devtools: CDPSession, change: (id: number, value: boolean) => void) {
  note(
    'fixed calculation, ms',
    await page.evaluate(() => {
      const start = performance.now();
      let sum = 0;
      for (let at = 1; at < 2e7; at++) sum += Math.sqrt(at) % 7;
      return sum > 0 ? performance.now() - start : 0;
    }),
  );

  await page.reload();
  let count = -1;
  while (count !== (count = (await bench(page)).count) || !count) await page.waitForTimeout(500);
  const { first, last } = await bench(page);
  note('second start to the first tile, ms', first);
  note(`second start to all ${count} tiles, ms`, last);
  await page.waitForTimeout(2000);

  for (let at = 0; at < 20; at++) {
    const sent = performance.timeOrigin + performance.now();
    change(101, at % 2 === 0);
    await page.waitForTimeout(60);
    const { painted } = await bench(page);
    if (painted > sent) note('publish to painted frame, ms', painted - sent);
  }

  let before = await metrics(devtools);
  for (let at = 0; at < components; at++) change(1001 + at, at % 2 === 0);
  await page.waitForTimeout(3000);
  let after = await metrics(devtools);
  note('burst of 1,000 changes, scripting ms', (after('ScriptDuration') - before('ScriptDuration')) * 1000);

  before = await metrics(devtools);
  await page.waitForTimeout(3000);
  after = await metrics(devtools);
  note('idle, scripting ms a second', ((after('ScriptDuration') - before('ScriptDuration')) * 1000) / 3);

  await devtools.send('HeapProfiler.collectGarbage');
  note('memory in use, MB', (await metrics(devtools))('JSHeapUsedSize') / 1e6);
}

const app = await startApp({ components });
const { page } = await app.openPhone();
note(
  'size loaded, KB',
  await page.evaluate(() => {
    const files = performance.getEntries() as PerformanceResourceTiming[];
    return files.reduce((sum, { decodedBodySize = 0 }) => sum + decodedBodySize, 0) / 1000;
  }),
);
await signIn(page);
await openHome(page, 'Alder House');
await page.context().addInitScript(watchPage);
const devtools = await page.context().newCDPSession(page);
await devtools.send('Performance.enable');
const { home } = app.household.alder;
const change = (id: number, value: boolean) => home.component(id) && home.change(id, { value });
for (let run = 0; run < runs; run++) await measure(page, devtools, change);
await app.close();

const part = (values: number[], share: number) =>
  values.toSorted((one, other) => one - other)[Math.min(values.length - 1, Math.floor(values.length * share))]!;
console.log(`\n${'median'.padStart(48)}${'95 %'.padStart(10)}`);
for (const [name, values] of figures)
  console.log(
    `${name.padEnd(40)}${part(values, 0.5).toFixed(1).padStart(8)}${part(values, 0.95).toFixed(1).padStart(10)}`,
  );
