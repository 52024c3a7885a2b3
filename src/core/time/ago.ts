const UNITS = [
  [86_400, 'd'],
  [3600, 'h'],
  [60, 'm'],
] as const;

/** "just now", "12m ago", "3h ago", "2d ago". */
export function timeAgo(moment: string, now = Date.now()) {
  const seconds = Math.floor((now - new Date(moment).getTime()) / 1000);
  const unit = UNITS.find(([length]) => seconds >= length);
  return unit ? `${Math.floor(seconds / unit[0])}${unit[1]} ago` : 'just now';
}
