/** "20:00 – 21:30"; nothing without a start. */
export const fromTo = (start: string | null, end: string | null) =>
  start ? (end ? `${start} – ${end}` : start) : '';
