import { shortDate } from '../../core/time/dates';
import { localDay, nightOf } from '../../core/time/time';
import type { AdCampaign } from '../../data/business/businessManager';
import type { MissionStatus } from '../../data/business/campaignManager';
import { gendersOf } from '../../data/business/missionWords';
import type { Targeting } from '../../data/business/targeting';
import { SIGNAL } from '../../theme';

const SLATE = '#94a3b8';
const COLORS: Partial<Record<string, string>> = {
  active: SIGNAL.success,
  paused: SIGNAL.warning,
  ended: SIGNAL.danger,
};
const PEOPLE = { male: 'men', female: 'women', non_binary: 'non-binary people' };

const listed = (words: readonly string[], most = 3) => {
  const shown =
    words.length > most ? [...words.slice(0, most - 1), `${words.length - most + 1} more`] : words;
  return shown.join(', ').replace(/, ([^,]*)$/, ' or $1');
};

/** "women from 18 in Durban who like SA Braai": only what decides who sees it. */
function audienceText(targeting: Targeting) {
  const { demographics = {}, geographic = {}, interests = {}, behaviour = {} } = targeting;
  const list = (answer: unknown) => (Array.isArray(answer) ? (answer as string[]) : []);
  const genders = gendersOf(list(demographics.gender)).map((gender) => PEOPLE[gender]);
  const [from, to] = [Number(demographics.age_min) || 0, Number(demographics.age_max) || 0];
  const age = from && to ? `from ${from} to ${to}` : from ? `from ${from}` : to ? `up to ${to}` : '';
  const cities = list(geographic.cities);
  const likes = Object.values(interests).flatMap(list);
  const events = list(behaviour.event_categories);
  const parts = [
    genders.length ? listed(genders) : 'everybody',
    age,
    cities.length > 0 && `in ${listed(cities)}`,
    likes.length > 0 && `who likes ${listed(likes)}`,
    events.length > 0 && `at ${listed(events)} events`,
  ];
  return parts
    .filter(Boolean)
    .join(' ')
    .replace(/^((?:wo)?men.*|non-binary.*) who likes /, '$1 who like ');
}

export interface MissionState {
  status: MissionStatus | 'removed';
  color: string;
  /** Who sees it now, and until when. */
  line: string;
}

/** Event pages show at most three missions. */
const ROOM = 'An event has room for three, the newest first.';

/** A mission as it stands now, whatever its stored status says. Its last day ends with the night. */
export function missionState(mission: AdCampaign, now: Date): MissionState {
  const today = localDay(now);
  const { status, start_date: start, end_date: end, is_taken_down: isTakenDown } = mission;
  const targeting = (mission.targeting ?? {}) as Targeting;
  const state = (shown: MissionState['status'], line: string) => ({
    status: shown,
    color: COLORS[shown] ?? SLATE,
    line,
  });
  if (isTakenDown) return state('removed', 'A moderator took it down. Nobody sees it.');
  if (end && end < nightOf(now)) return state('ended', `It ran until ${shortDate(end)}. Nobody sees it now.`);
  if (status === 'ended') return state('ended', 'Nobody sees it now.');
  if (status === 'paused') return state('paused', 'Nobody sees it now.');
  if (status !== 'active') return state('draft', 'Nobody sees it yet.');
  if (!targeting.event_phases?.length)
    return state('active', 'No event page shows it: choose its Yolv phases.');
  if (!mission.headline?.trim() && !mission.subline?.trim())
    return state('active', 'No event page shows it: it says nothing yet. Write a headline.');
  const until = end ? ` until ${shortDate(end)}` : ' until you pause it';
  const who = audienceText(targeting);
  return state(
    'active',
    start && start > today
      ? `From ${shortDate(start)}${until} it is shown to ${who}. ${ROOM}`
      : `Shown to ${who}${until}. ${ROOM}`,
  );
}
