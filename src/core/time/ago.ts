const UNITS = [
  [86_400, 'd'],
  [3600, 'h'],
  [60, 'm'],
] as const;

/** Returns "now", "12m", "3h" or "2d"; empty for an invalid time. */
export function formatAge(moment: string | null | undefined, now: number) {
  const seconds = Math.floor((now - Date.parse(moment ?? '')) / 1000);
  if (Number.isNaN(seconds)) return '';
  const unit = UNITS.find(([length]) => seconds >= length);
  return unit ? `${Math.floor(seconds / unit[0])}${unit[1]}` : 'now';
}

/** Returns "just now" until two minutes, then "12m ago", "3h ago" or "2d ago". */
export function timeAgo(moment: string | null | undefined, now: number) {
  const age = formatAge(moment, now);
  return age === 'now' || age === '1m' ? 'just now' : age && `${age} ago`;
}
