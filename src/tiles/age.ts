/** How long ago something changed, in few words. Half an hour reads as an hour already. */
export function lastChangeTime(stamp: number | undefined, now: number): string {
  if (stamp === undefined) return '';
  // `now` is the last tick: what has changed since then is new.
  const isNew = stamp > now && stamp < now + 1;
  const seconds = isNew ? 0 : Math.abs(now - stamp);
  const rounded = (unit: number) => Math.round(seconds / unit);
  if (rounded(86_400) > 1) return `${rounded(86_400)} days ago`;
  if (rounded(3600) >= 1) return `${rounded(3600)} hours ago`;
  if (rounded(1) <= 59) return `${rounded(1)} sec ago`;
  return `${rounded(60)} min ago`;
}
