import { build } from 'vite';
import { prepareBrowser } from './browser';

/** Before any journey: the app as users get it, and a browser to use it in. */
export default async function setup() {
  prepareBrowser();
  await build();
  await build({ mode: 'gallery' });
}
