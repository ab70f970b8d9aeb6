import { effect } from '@preact/signals';
import { JsonFile } from '../base/json-file';
import { isRecord, type JsonRecord } from '../base/values';
import { homeFile } from '../state/home-files';
import { MainScreen } from '../state/main-screen';
import './theme.css';
import './materials.css';
import './type.css';

export type ThemeName = typeof MainScreen.themeName;

/** Puts theme and scale on the whole page. Nothing is drawn anew when they change. */
export function followTheme(root: HTMLElement): () => void {
  return effect(() => {
    root.dataset.theme = MainScreen.themeName;
    root.style.setProperty('--s', String(MainScreen.globalScale));
  });
}

const themeFile = (uid: string) => new JsonFile<JsonRecord>(homeFile(uid, 'current_theme'), {}, isRecord);

export function readTheme(uid: string): ThemeName {
  return themeFile(uid).read().current_theme === 'light' ? 'light' : 'dark';
}

/** Changes the look of the open home, and remembers it. */
export function switchTheme(name: ThemeName) {
  MainScreen.themeName = name;
  if (MainScreen.home) void themeFile(MainScreen.home.uid).write({ current_theme: name });
}
