import { useRef } from 'preact/hooks';
import { ownFinger } from './sortable';
import './use-finger.css';

/** Where a finger is, as shares of the element's box: 0 0 is its upper left corner, 1 1 its lower right one. */
export interface Place {
  readonly x: number;
  readonly y: number;
}

export interface FingerOptions {
  /** Whether a finger that comes down there counts. */
  accepts?(place: Place): boolean;
  /** Where the finger is, also when it comes down, and where it came down. */
  onMove(place: Place, from: Place): void;
  /** The finger has lifted. */
  onEnd(): void;
  /** The finger was taken away, by the system or with the element: nothing has been chosen. */
  onCancel(): void;
}

/**
 * Lets an element follow one finger, wherever that goes, or the mouse with its main button. The page may take the
 * finger away to scroll, unless the element's `touch-action` keeps it.
 */
export function useFinger(options: FingerOptions) {
  const latest = useRef(options);
  latest.current = options;
  const finger = useRef<{ readonly id: number; readonly from: Place; forget(): void } | undefined>(undefined);

  const end = (how: 'onEnd' | 'onCancel') => (event: PointerEvent) => {
    if (finger.current?.id !== event.pointerId) return;
    finger.current.forget();
    finger.current = undefined;
    latest.current[how]();
  };
  return {
    ...ownFinger,
    onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }) {
      const { currentTarget, pointerId, button } = event;
      if (button !== 0 || finger.current) return;
      const from = placeOf(event);
      if (latest.current.accepts?.(from) === false) return;
      currentTarget.setPointerCapture(pointerId);
      // The document hears of it also when the element has gone.
      const lost = end('onCancel');
      document.addEventListener('lostpointercapture', lost);
      finger.current = { id: pointerId, from, forget: () => document.removeEventListener('lostpointercapture', lost) };
      latest.current.onMove(from, from);
    },
    onPointerMove(event: PointerEvent & { currentTarget: HTMLElement }) {
      if (finger.current?.id === event.pointerId) latest.current.onMove(placeOf(event), finger.current.from);
    },
    onPointerUp: end('onEnd'),
    onPointerCancel: end('onCancel'),
  };
}

function placeOf({ currentTarget, clientX, clientY }: PointerEvent & { currentTarget: HTMLElement }): Place {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return { x: (clientX - left) / width, y: (clientY - top) / height };
}
