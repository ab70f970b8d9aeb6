import { computed, signal } from '@preact/signals';
import { JsonFile } from '../base/json-file';
import { isRecord } from '../base/values';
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

const widestPhone = 600;

/** Wider than a phone: there the user may choose the scale. */
export const isWide = computed(() => windowWidth.value > widestPhone);

/** The scale in a file, where it may also stand alone. */
const scaleIn = (content: unknown) => Number(isRecord(content) ? content.global_koef : content);

/** The scale that the user has chosen for a home. */
const scaleFile = (uid: string) =>
  new JsonFile<unknown>(`${homeFolder(uid)}/saved_global_koef.json`, undefined, (content): content is unknown => {
    const scale = scaleIn(content);
    return scale > 0.2 && scale < 4;
  });

export function createGlobalKoef(width: number) {
  const uid = MainScreen.currentInstanceUid;
  const saved = width > widestPhone && uid ? scaleFile(uid).read() : undefined;
  MainScreen.globalScale = saved === undefined ? computedScale(width, MainScreen.globalScale) : scaleIn(saved);
}

/** Makes everything larger or smaller, and keeps it so for this home. */
export function changeScale(factor: number) {
  MainScreen.globalScale *= factor;
  const uid = MainScreen.currentInstanceUid;
  if (uid) void scaleFile(uid).write({ global_koef: MainScreen.globalScale });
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
