import { useEffect, useRef } from 'preact/hooks';
import type { PagedList } from '../hub/paged-list';
import { TextKey } from './keys';
import { Spinner } from './signs';
import './list-end.css';

interface ListEndProps {
  readonly list: Pick<PagedList, 'records' | 'status' | 'loadMore'>;
  /** What scrolls the list, as a selector. */
  readonly scroller: string;
}

/** Has the list go on when it comes near the screen. After a failure it must go away first, or be asked to. */
export function ListEnd({ list, scroller }: ListEndProps) {
  const end = useRef<HTMLDivElement>(null);
  const { status, records } = list;
  useEffect(() => {
    let isReady = status !== 'failed';
    const watch = new IntersectionObserver(
      ([entry]) => {
        // A busy phone tells late: the list may have grown or failed since.
        const isAsDrawn = list.records === records && list.status === status;
        if (isReady && entry?.isIntersecting && isAsDrawn) void list.loadMore();
        isReady = true;
      },
      { root: end.current!.closest(scroller), rootMargin: '300px' },
    );
    watch.observe(end.current!);
    return () => watch.disconnect();
  }, [list, scroller, status, records]);
  return (
    <div ref={end} class="list-end">
      {status === 'loading' && <Spinner />}
      {status === 'failed' && <TextKey onClick={() => list.loadMore()}>Try again</TextKey>}
    </div>
  );
}
