import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import './scrolling-text.css';

/** One line that goes round when it is too long for its place. */
export function ScrollingText({ children, class: extra = '' }: { children: string; class?: string }) {
  const place = useRef<HTMLSpanElement>(null);
  const [isLong, setLong] = useState(false);
  useLayoutEffect(() => {
    const { scrollWidth, clientWidth } = place.current!;
    setLong(scrollWidth > clientWidth);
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
