import type { Layer } from '../state/layers';
import { LiveWindow } from './live-window';
import { windows } from './windows';

/** The window that a tile opens for its component. */
export function ComponentWindow({ layer }: { layer: Layer<'component'> }) {
  const Window = windows[layer.given.window];
  return <LiveWindow {...layer.given} close={() => layer.close()} of={Window} />;
}
