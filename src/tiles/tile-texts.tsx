import { computed } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { nowInSeconds } from '../base/tick';
import { Icon } from '../ui/icon';
import { lastChangeTime } from './age';
import type { Component } from './component';

/** How long ago something changed. Only this text is drawn anew as it grows. */
export function Age({ since, lead = '' }: { since: number | undefined; lead?: string }) {
  const text = useMemo(() => computed(() => lastChangeTime(since, nowInSeconds())), [since]);
  return (
    <span class="tile-age B15BI">
      <Icon name="clock" />
      <span>
        {lead}
        {text}
      </span>
    </span>
  );
}

/** The two texts at the left of most tiles. */
export function TileTexts({ component: { name, lastChange } }: { component: Component }) {
  return (
    <>
      <span class="tile-name B17M">{name}</span>
      <Age since={lastChange} />
    </>
  );
}
