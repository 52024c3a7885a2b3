/*
 * Turns a stored mission and the current time into the status, color and sentence to display. The
 * checks in `missionStateOf` run in a fixed order and the first match returns, so a later check
 * can rely on the earlier ones having failed. A mission that passes them all gets a sentence about
 * its audience, which `audienceText` assembles from the targeting and `joinWithOr` keeps short.
 */
import { shortDate } from '../../core/time/dates';
import { dayOfNight, localDay } from '../../core/time/time';
import type { AdCampaign } from '../../data/business/businessManager';
import type { MissionStatus } from '../../data/business/campaignManager';
import type { Targeting } from '../../data/business/targeting';
import { gendersOfOptions } from '../../data/business/targetingOptions';
import { SIGNAL_COLORS } from '../../theme';

const SLATE = '#94a3b8';
/**
 * Statuses without an entry, such as `draft` and `removed`, fall back to `SLATE` in
 * `missionStateOf`.
 */
const STATUS_COLORS: Partial<Record<string, string>> = {
  active: SIGNAL_COLORS.success,
  paused: SIGNAL_COLORS.warning,
  ended: SIGNAL_COLORS.danger,
  hidden: SIGNAL_COLORS.danger,
};
const GENDER_TEXTS = { male: 'men', female: 'women', non_binary: 'non-binary people' };

/**
 * The "more" entry counts toward `maxItems`. Five cities with a limit of 3 keep the first two and
 * become "A, B or 3 more". A single item has no comma to replace and stays as it is.
 */
const joinWithOr = (items: readonly string[], maxItems = 3) => {
  const displayed =
    items.length > maxItems
      ? [...items.slice(0, maxItems - 1), `${items.length - maxItems + 1} more`]
      : items;
  return displayed.join(', ').replace(/, ([^,]*)$/, ' or $1');
};

/** Describes the effective targeting: "women from 18 in Durban who like SA Braai". */
function audienceText(targeting: Targeting) {
  const { demographics = {}, geographic = {}, interests = {}, behaviour = {} } = targeting;
  // Targeting is loosely typed stored data, so anything that isn't an array counts as no choice.
  const list = (value: unknown) => (Array.isArray(value) ? (value as string[]) : []);
  const genders = gendersOfOptions(list(demographics.gender)).map((gender) => GENDER_TEXTS[gender]);
  // Ages can be stored as text such as '18'. Missing, empty or non-numeric ones become 0, which
  // means no limit on that side.
  const [from, to] = [Number(demographics.age_min) || 0, Number(demographics.age_max) || 0];
  const age = from && to ? `from ${from} to ${to}` : from ? `from ${from}` : to ? `up to ${to}` : '';
  const cities = list(geographic.cities);
  const likes = Object.values(interests).flatMap(list);
  const events = list(behaviour.event_categories);
  const parts = [
    genders.length ? joinWithOr(genders) : 'everybody',
    age,
    cities.length > 0 && `in ${joinWithOr(cities)}`,
    likes.length > 0 && `who likes ${joinWithOr(likes)}`,
    events.length > 0 && `at ${joinWithOr(events)} events`,
  ];
  // Empty parts drop out before joining. The verb is then adapted to plural subjects: "women from
  // 18 who likes X" becomes "women from 18 who like X", while "everybody who likes X" stays.
  return parts
    .filter(Boolean)
    .join(' ')
    .replace(/^((?:wo)?men.*|non-binary.*) who likes /, '$1 who like ');
}

export interface MissionState {
  status: MissionStatus | 'removed' | 'hidden';
  color: string;
  /** Explains who sees the mission now, and until when. */
  description: string;
}

const EVENT_PAGE_LIMIT_NOTE = 'An event has room for three, the newest first.';
const NEWCOMER_NOTE = 'Your account is new: yours come last until our team has looked.';

/**
 * Returns the effective status of a mission, because the stored status ignores its dates. The night after the
 * end date still belongs to that day.
 */
export function missionStateOf(mission: AdCampaign, now: Date): MissionState {
  const today = localDay(now);
  const { status, start_date: start, end_date: end, is_taken_down: isTakenDown } = mission;
  const targeting = (mission.targeting ?? {}) as Targeting;
  const state = (effectiveStatus: MissionState['status'], description: string) => ({
    status: effectiveStatus,
    color: STATUS_COLORS[effectiveStatus] ?? SLATE,
    description,
  });
  // Moderation outranks dates and the stored status: a mission taken down after its end date still
  // reads `removed`, not `ended`.
  if (isTakenDown) return state('removed', 'A moderator took it down. Nobody sees it.');
  if (mission.auto_hidden)
    return state('hidden', 'Several people reported it. Nobody sees it until our team has looked.');
  // This comes before the stored status, so a paused mission whose end date has passed reads
  // `ended`.
  if (end && end < dayOfNight(now))
    return state('ended', `It ran until ${shortDate(end)}. Nobody sees it now.`);
  if (status === 'ended') return state('ended', 'Nobody sees it now.');
  if (status === 'paused') return state('paused', 'Nobody sees it now.');
  // Any other stored status is treated as a draft.
  if (status !== 'active') return state('draft', 'Nobody sees it yet.');
  // Here and in the next check the status stays `active`, and only the description tells the owner
  // why nobody sees the mission.
  if (!targeting.event_phases?.length)
    return state('active', 'No event page shows it: choose its Yolv phases.');
  if (!mission.headline?.trim() && !mission.subline?.trim())
    return state('active', 'No event page shows it: it says nothing yet. Write a headline.');
  const until = end ? ` until ${shortDate(end)}` : ' until you pause it';
  const who = audienceText(targeting);
  const note = mission.stands_last ? NEWCOMER_NOTE : EVENT_PAGE_LIMIT_NOTE;
  // A future start date changes only the sentence, not the status.
  return state(
    'active',
    start && start > today
      ? `From ${shortDate(start)}${until} it is shown to ${who}. ${note}`
      : `Shown to ${who}${until}. ${note}`,
  );
}
