import { Model } from '../base/model';
import { platform } from '../platform/platform';

export type BannerKind = 'error' | 'warning' | 'info' | 'success' | 'no_connection';

export interface Banner {
  readonly kind: BannerKind;
  readonly text: string;
}

class BannersState extends Model {
  shown: readonly Banner[] = [];
  readonly #ends = new Map<string, () => void>();

  /** Tells something for a while. The same text again only stays longer. */
  show(kind: BannerKind, text: string, durationMs = 60_000) {
    this.#ends.get(text)?.();
    const known = this.shown.some((banner) => banner.text === text);
    if (!known) this.shown = [...this.shown, { kind, text }];
    this.#ends.set(
      text,
      platform.clock.after(durationMs, () => this.drop(text)),
    );
  }

  drop(text: string) {
    this.#ends.get(text)?.();
    this.#ends.delete(text);
    this.shown = this.shown.filter((banner) => banner.text !== text);
  }
}

export const Banners = new BannersState();
