import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import { platform } from '../platform/platform';

interface StoredPictureProps {
  readonly path: string | undefined;
  /** Moves when the file has a new picture. */
  readonly stamp?: unknown;
  readonly class?: string;
  /** Stands there while the phone has no picture. */
  readonly children: ComponentChildren;
}

/** A picture that was downloaded, whatever its format. */
export function StoredPicture({ path, stamp, class: className, children }: StoredPictureProps) {
  // The stamp tells of a new picture under the same name.
  const url = useMemo(() => {
    const bytes = path ? platform.documents.read(path) : undefined;
    return bytes instanceof Uint8Array ? URL.createObjectURL(new Blob([bytes])) : undefined;
  }, [path, stamp]);
  useEffect(() => () => void (url && URL.revokeObjectURL(url)), [url]);
  return url ? <img class={className} src={url} alt="" draggable={false} /> : children;
}
