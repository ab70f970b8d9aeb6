import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { TextKey } from '../ui/keys';
import { CloseCross } from './detail-window';
import './inner-page.css';

interface InnerPageProps {
  readonly children: ComponentChildren;
  save(): void;
  close(): void;
}

/** Takes the place of a whole window for a while, to edit one thing of many. Its cross leads back to the window. */
export function InnerPage({ children, save, close }: InnerPageProps) {
  const page = useRef<HTMLDivElement>(null);
  useEffect(() => {
    page.current?.focus({ preventScroll: true });
    // Whoever comes from the end of a long list begins at the top.
    page.current?.scrollIntoView();
  }, []);
  return (
    <div ref={page} class="inner-page" tabIndex={-1}>
      {children}
      <footer>
        <TextKey onClick={save}>Save</TextKey>
        <CloseCross label="Back" close={close} />
      </footer>
    </div>
  );
}
