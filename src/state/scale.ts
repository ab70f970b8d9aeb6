import { computed, signal } from '@preact/signals';
import { platform } from '../platform/platform';
import { homeFolder } from './home-files';
import { MainScreen } from './main-screen';

/** Two steps towards the scale at which two columns of tiles fill a phone, and more of them a wider screen. */
export function computedScale(width: number, from: number): number {
  const columns = Math.floor(width / (width <= 300 ? 125 : 160));
  const step = (scale: number) => {
    const size = (width - 30 * scale) / columns;
    return size <= 200 ? size / 200 : 1;
  };
  return step(step(from));
}

const windowWidth = signal(0);

/** Wider than a phone: there the user may choose the scale. */
export const isWide = computed(() => windowWidth.value > 600);

const scaleFile = (uid: string) => `${homeFolder(uid)}/saved_global_koef.json`;

/** On a wide screen the user may have chosen a scale for this home. */
function savedScale(uid: string): number | undefined {
  const path = scaleFile(uid);
  const text = platform.documents.read(path);
  if (text === undefined) return undefined;
  try {
    const value = JSON.parse(text as string);
    const scale = Number(value?.global_koef ?? value);
    if (scale > 0.2 && scale < 4) return scale;
  } catch {}
  void platform.documents.remove(path);
  return undefined;
}

export function createGlobalKoef(width: number) {
  const uid = MainScreen.currentInstanceUid;
  const saved = width > 600 && uid ? savedScale(uid) : undefined;
  MainScreen.globalScale = saved ?? computedScale(width, MainScreen.globalScale);
}

/** Makes everything larger or smaller, and keeps it so for this home. */
export function changeScale(factor: number) {
  MainScreen.globalScale *= factor;
  const uid = MainScreen.currentInstanceUid;
  if (uid) void platform.documents.write(scaleFile(uid), JSON.stringify({ global_koef: MainScreen.globalScale }));
}

/** Follows the window as it is turned or resized. */
export function followWindow(): () => void {
  const measure = () => {
    if (window.innerWidth === windowWidth.peek()) return;
    windowWidth.value = window.innerWidth;
    createGlobalKoef(window.innerWidth);
  };
  measure();
  addEventListener('resize', measure);
  return () => removeEventListener('resize', measure);
}
