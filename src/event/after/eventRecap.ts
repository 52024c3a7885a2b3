export type RecapTone = 'real' | 'solid' | 'soft' | 'none';

export interface EventRecap {
  rsvpd: number;
  showed: number;
  vibes: number;
  /** In percent; null when nobody had said that they would come. */
  showRate: number | null;
  noShows: number;
  /** Came without an answer. */
  overflow: number;
  /** Empty where the counts allow none. */
  verdict: string;
  tone: RecapTone;
}

const HIGH_SHOW_RATE_PERCENT = 80;
const FAIR_SHOW_RATE_PERCENT = 50;
/** With fewer answers a share says nothing. */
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
  /** How many were checked in at the door; unknown, it counts as used. */
  door?: unknown;
}

/** Who said they would come, held against who came. */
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
  if (counts.door === undefined || toNonNegative(counts.door)) return recap;
  // A host who lets friends in by sight has no list of who came: what is missing there says nothing about the event.
  const isBad = recap.tone === 'soft' || recap.tone === 'none';
  return { ...recap, noShows: 0, ...(isBad && { verdict: '', showRate: null }) };
}
