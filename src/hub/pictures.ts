import { platform } from '../platform/platform';
import type { InstanceRouter } from './instance-router';

/** Fetches a picture into a file; false when it can't be had. */
export async function storePicture(router: InstanceRouter, url: string, path: string): Promise<boolean> {
  const answer = await router.scope.still(
    router.instanceSession
      .get(url, { responseType: 'bytes', displayExceptions: false, ignoreAuth: true })
      .catch(() => undefined),
  );
  if (!(answer?.data instanceof Uint8Array)) return false;
  await platform.documents.write(path, answer.data as Uint8Array<ArrayBuffer>, { cache: true });
  return true;
}
