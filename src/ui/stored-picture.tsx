import type { ComponentChildren } from 'preact';
import { useMemo } from 'preact/hooks';
import { platform } from '../platform/platform';

interface StoredPictureProps {
  readonly path: string | undefined;
  /** Moves when the file has a new picture. */
  readonly stamp?: unknown;
  readonly class?: string;
  /** Stands there while the phone has no picture. */
  readonly children: ComponentChildren;
}

/** Stay loaded as long as their files, so that one that comes back to the screen is there at once. */
const loaded = new WeakMap<Uint8Array, HTMLImageElement>();
const gone = new FinalizationRegistry<string>((url) => URL.revokeObjectURL(url));

function urlOf(bytes: Uint8Array<ArrayBuffer>): string {
  let picture = loaded.get(bytes);
  if (!picture) {
    picture = new Image();
    picture.src = URL.createObjectURL(new Blob([bytes]));
    loaded.set(bytes, picture);
    gone.register(bytes, picture.src);
  }
  return picture.src;
}

/** A picture that was downloaded, whatever its format. */
export function StoredPicture({ path, stamp, class: className, children }: StoredPictureProps) {
  // The stamp tells of a new picture under the same name.
  const url = useMemo(() => {
    const bytes = path ? platform.documents.read(path) : undefined;
    return bytes instanceof Uint8Array ? urlOf(bytes) : undefined;
  }, [path, stamp]);
  return url ? <img class={className} src={url} decoding="sync" alt="" draggable={false} /> : children;
}
