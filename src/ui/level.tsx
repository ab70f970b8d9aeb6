import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';

interface LevelProps {
  readonly class: string;
  /** Something lies over it: it can't be used. */
  readonly isCovered: boolean;
  readonly children: ComponentChildren;
}

/** What can be pressed. A phone would bring up its keyboard for a field. */
const keys = 'button:not(:disabled), a[href], [tabindex="0"]';

/** The page, or what lies over it. When it is free again the focus is where it was, or behind what has gone from there. */
export function Level({ isCovered, ...rest }: LevelProps) {
  const level = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const before = document.activeElement;
    // Of its own alone: a level that closes ends when the focus has long gone on elsewhere.
    if (!isCovered || !(before instanceof HTMLElement) || !level.current!.contains(before)) return;
    const isBehind = (key: Node) => before.compareDocumentPosition(key) & Node.DOCUMENT_POSITION_FOLLOWING;
    const next = [before, ...[...level.current!.querySelectorAll<HTMLElement>(keys)].filter(isBehind)];
    return () => next.find((key) => key.isConnected)?.focus({ preventScroll: true });
  }, [isCovered]);
  return <div ref={level} {...rest} inert={isCovered} />;
}

/** For what takes the focus when it opens, so that the keyboard goes on from there. */
export function useFirstFocus() {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => box.current?.focus({ preventScroll: true }), []);
  return box;
}
