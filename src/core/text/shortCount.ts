/** Formats a count: 999, "1.5K", "2.5M". */
export const shortCount = (count: number) =>
  count >= 999_950
    ? `${(count / 1_000_000).toFixed(1)}M`
    : count >= 1000
      ? `${(count / 1000).toFixed(1)}K`
      : String(count);
