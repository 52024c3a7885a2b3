export type RecapTone = 'real' | 'solid' | 'soft' | 'none';

export interface EventRecap {
  rsvpd: number;
  showed: number;
  vibes: number;
  /** In percent; null if there were no RSVPs. */
  showRate: number | null;
  noShows: number;
  /** Number by which check-ins exceed RSVPs. */
  overflow: number;
  /** Empty if the counts don't allow a verdict. */
  verdict: string;
  tone: RecapTone;
}

const HIGH_SHOW_RATE_PERCENT = 80;
const FAIR_SHOW_RATE_PERCENT = 50;
/** Minimum number of RSVPs for a "soft" verdict. With fewer, the show rate means little. */
const MIN_RATED_RSVPS = 5;

const toNonNegative = (value: unknown) => Math.max(0, Number(value) || 0);

function recapVerdictOf(
  showed: number,
  rsvpd: number,
  rate: number | null,
): Pick<EventRecap, 'verdict' | 'tone'> {
  if (showed === 0) return { verdict: 'No verified turnout', tone: 'none' };
  if (rate !== null && rate >= HIGH_SHOW_RATE_PERCENT)
    return { verdict: 'Delivered — the room was real', tone: 'real' };
  if (rate !== null && rate >= FAIR_SHOW_RATE_PERCENT) return { verdict: 'Solid turnout', tone: 'solid' };
  if (rate !== null && rsvpd >= MIN_RATED_RSVPS) return { verdict: 'Hype outran reality', tone: 'soft' };
  return { verdict: `${showed} showed up`, tone: 'solid' };
}

interface RecapCounts {
  rsvpd?: unknown;
  showed?: unknown;
  vibes?: unknown;
  /** Number of guests scanned at the door. If missing, the scanner counts as used. */
  door?: unknown;
  /** Others don't read a bad verdict: the counts know only guests who use the app. */
  isForTeam?: boolean;
}

/** Compares the number of RSVPs with the number of people who came. */
export function buildEventRecap(counts: RecapCounts = {}): EventRecap {
  const [rsvpd, showed, vibes] = [
    toNonNegative(counts.rsvpd),
    toNonNegative(counts.showed),
    toNonNegative(counts.vibes),
  ];
  const showRate = rsvpd ? Math.round((100 * showed) / rsvpd) : null;
  const recap = {
    rsvpd,
    showed,
    vibes,
    showRate,
    noShows: Math.max(0, rsvpd - showed),
    overflow: Math.max(0, showed - rsvpd),
    ...recapVerdictOf(showed, rsvpd, showRate),
  };
  // Without scans, the number of people who came is unknown.
  const isScanned = counts.door === undefined || toNonNegative(counts.door) > 0;
  if (isScanned && counts.isForTeam) return recap;
  const isUnfavourable = recap.tone === 'soft' || recap.tone === 'none';
  return { ...recap, noShows: 0, ...(isUnfavourable && { verdict: '', showRate: null }) };
}
