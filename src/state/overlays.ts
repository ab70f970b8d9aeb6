import { Model } from '../base/model';
import type { JsonRecord } from '../base/values';

/** What covers the whole screen while the app works. Each is up or not; views only read. */
class OverlaysState extends Model {
  loading = false;
  /** The home that is being opened, if one is. */
  prepare: { readonly record: JsonRecord } | undefined;
  prepareProgress = 0;
  /** What went wrong with the opening. It stays until the user has chosen how to go on. */
  prepareMessage = '';

  showPrepare(record: JsonRecord) {
    this.prepareProgress = 10;
    this.prepareMessage = '';
    this.prepare = { record };
  }

  dropPrepare() {
    this.prepare = undefined;
  }

  /** The bar never goes back. */
  progress(percent: number) {
    this.prepareProgress = Math.max(this.prepareProgress, percent);
  }

  /** Only the first thing that went wrong is shown: what follows comes of it. */
  prepareFailed(message: string) {
    if (this.prepare) this.prepareMessage ||= message;
  }
}

export const Overlays = new OverlaysState();
