import type { Life, WakeLock } from '../life';

export const browserLife: Life = {
  get visible() {
    return document.visibilityState === 'visible';
  },
  listen(run) {
    const seen = () => run(browserLife.visible ? 'shown' : 'hidden');
    const online = () => run('online');
    document.addEventListener('visibilitychange', seen);
    addEventListener('online', online);
    return () => {
      document.removeEventListener('visibilitychange', seen);
      removeEventListener('online', online);
    };
  },
  onBack(run) {
    // One entry more than the page has: going back lands on the page itself, and is heard.
    const guard = () => history.pushState('guard', '');
    const popped = () => {
      if (run()) return guard();
      removeEventListener('popstate', popped);
      history.back();
    };
    if (history.state !== 'guard') guard();
    addEventListener('popstate', popped);
    return () => removeEventListener('popstate', popped);
  },
};

export const browserWakeLock: WakeLock = {
  hold() {
    let lock: Promise<WakeLockSentinel | undefined> | undefined;
    // The browser lets go of it with every hidden page.
    const take = () => {
      if (browserLife.visible) lock = navigator.wakeLock?.request('screen').catch(() => undefined);
    };
    take();
    document.addEventListener('visibilitychange', take);
    return () => {
      document.removeEventListener('visibilitychange', take);
      void lock?.then((held) => held?.release());
    };
  },
};
