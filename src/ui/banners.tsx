import { type Banner, type BannerKind, Banners } from '../state/banners';
import { Icon, type IconName } from './icon';
import './banners.css';

const icons: Readonly<Record<BannerKind, IconName>> = {
  error: 'warning-circle',
  warning: 'warning',
  info: 'info',
  success: 'check-circle',
  no_connection: 'wifi-slash',
};

/** Short notices over everything. A tap ends one before its time. */
export function BannerStack() {
  return (
    <div class="banners" role="status">
      {Banners.shown.map((banner) => (
        <BannerView key={banner.text} {...banner} onClose={() => Banners.drop(banner.text)} />
      ))}
    </div>
  );
}

export function BannerView({ kind, text, onClose }: Banner & { onClose(): void }) {
  const [first, ...rest] = text.split('\n');
  return (
    <button type="button" class={`banner B17M ${rest.length ? 'long' : ''}`} data-kind={kind} onClick={onClose}>
      <Icon name={icons[kind]} weight="fill" />
      <span>
        {rest.length ? <b>{first}</b> : first}
        {rest.join('\n').trim() && `\n${rest.join('\n').trim()}`}
      </span>
      <Icon name="x" weight="bold" label="Close" />
    </button>
  );
}
