// Builds the app and what runs beside it on this computer, then starts it.
import { build } from 'vite';

await build();
await build({ mode: 'gallery' });
await build({ build: { ssr: true } });
await import('../dist/server/start.js');
