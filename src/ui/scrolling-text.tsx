import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import './scrolling-text.css';

/** One line that goes round when it is too long for its place. */
export function ScrollingText({ children, class: extra = '' }: { children: string; class?: string }) {
  const place = useRef<HTMLSpanElement>(null);
  // The next text is measured while it stands there once.
  const [longText, setLongText] = useState<string>();
  const isLong = children === longText;
  useLayoutEffect(() => {
    const { scrollWidth, clientWidth } = place.current!;
    if (scrollWidth > clientWidth) setLongText(children);
  }, [children]);
  return (
    <span ref={place} class={`scrolling-text ${isLong ? 'long' : ''} ${extra}`}>
      <span>
        {children}
        {isLong && <span aria-hidden="true">{children}</span>}
      </span>
    </span>
  );
}
