import { onTestFinished, vi } from 'vitest';
import { Home } from './home';
import { alderHouse } from './homes/alder';

/** For tests: Alder House on a Monday at noon. Time stands still until the test turns it. */
export function homeAtNoon(): Home {
  vi.useFakeTimers({ now: new Date('2026-03-02T12:00:00') });
  const home = new Home(alderHouse(Date.now() / 1000));
  onTestFinished(() => {
    home.close();
    vi.useRealTimers();
  });
  return home;
}
