import { getOwnValue } from '../../core/text/records';
import { shortDate } from '../../core/time/dates';
import type { TimeLeft } from '../../core/time/timeLeft';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { heatLabel } from '../../data/ranking/heat';
import type { ScheduleSlot } from '../../data/records';
import { emojiOf, REACTION_LIST } from '../../ui/reactions';
import { spotsText } from '../eventText';
import type { CardEvent } from './props';

/** Returns the title, or else the first sentence of the description. */
export const cardTitle = ({ title, description }: Pick<CardEvent, 'title' | 'description'>) =>
  title || description?.split('.')[0].trim() || 'Upcoming Yolv';

/** Returns the accessibility label of the whole card. */
export function cardLabel(event: CardEvent) {
  const day = shortDate(event.event_date, { year: true });
  return [cardTitle(event), day, event.venue_name && `at ${event.venue_name}`].filter(Boolean).join(', ');
}

/** Returns the time until the start, such as "3d 5h", "5h away" or "20m away". Empty after the start. */
export function countdownText({ isOver, days, hours, minutes }: TimeLeft) {
  if (isOver) return '';
  if (days) return `${days}d ${hours}h`;
  return hours ? `${hours}h away` : `${Math.max(1, minutes)}m away`;
}

const SERIES_LABELS: Record<string, string> = {
  weekly: 'Weekly series',
  monthly: 'Monthly series',
  annually: 'Annual event',
  custom: 'Event series',
};

const INTERVAL_UNITS: Record<string, string> = { weekly: 'weeks', monthly: 'months' };

/**
 * Returns the name of the recurrence, including the interval ("every 2 weeks"), so that people don't come in
 * the weeks between.
 */
export function recurrenceText(event: Pick<CardEvent, 'recurrence_type' | 'recurrence_interval'>) {
  const { recurrence_type, recurrence_interval } = event;
  const units = getOwnValue(INTERVAL_UNITS, recurrence_type);
  if (units && recurrence_interval && recurrence_interval > 1) return `Every ${recurrence_interval} ${units}`;
  return getOwnValue(SERIES_LABELS, recurrence_type) ?? 'Recurring';
}

export function recurrenceLabel(event: CardEvent) {
  const { next_occurrence } = event;
  return `${recurrenceText(event)}${next_occurrence ? ` · next ${shortDate(next_occurrence)}` : ''}`.toUpperCase();
}

export function tourLabel({ _isTourCard, _tourStopCount = 0, _tourCityCount = 0 }: CardEvent) {
  if (!_isTourCard || _tourStopCount < 2) return '';
  return `TOUR · ${_tourStopCount} STOPS${_tourCityCount > 1 ? ` · ${_tourCityCount} CITIES` : ''}`;
}

export const crewGoingText = (count: number) =>
  `${count} ${count === 1 ? 'person' : 'people'} you follow ${count === 1 ? 'is' : 'are'} going`;

/** Returns how fast the event fills up; null if it is full, has no capacity or not enough guests. */
export function heatText(event: CardEvent) {
  const heat = heatLabel({ going: event.going });
  const { isSoldOut, spotsLeft } = capacityStatusOf(event);
  if (!heat || isSoldOut || spotsLeft === null) return null;
  // Less than half full: don't suggest urgency.
  return spotsLeft > (event.going ?? 0) ? 'Catching on' : heat.text;
}

export const usernameLabelOf = (username?: string | null) =>
  `@${(username || 'raroz').toLowerCase().replace(/\s/g, '')}`;

export function capacityText(event: CardEvent) {
  const { capacity, isSoldOut, spotsLeft } = capacityStatusOf(event);
  if (!capacity || capacity < 0) return null;
  const going = event.going || 0;
  return {
    going,
    percent: Math.min(100, Math.round((going / capacity) * 100)),
    left: isSoldOut ? 'Full' : spotsText(spotsLeft ?? 0),
    isFull: isSoldOut,
    isLow: !isSoldOut && (spotsLeft ?? 0) <= capacity / 5,
  };
}

export function scheduleText(slots: ScheduleSlot[]) {
  const times = slots.slice(0, 2).map(({ time }) => time);
  const count = `${slots.length} schedule slot${slots.length === 1 ? '' : 's'}`;
  return `${[count, times.filter(Boolean).join(', ')].filter(Boolean).join(' · ')}${slots.length > 2 ? ' …' : ''}`;
}

/** Returns the most frequent reactions, or else the viewer's own. */
export const reactionEmojis = (summary: string | null | undefined, mine: string | null) =>
  summary?.split(' ').map(emojiOf).join('') || (REACTION_LIST.find(({ key }) => key === mine)?.emoji ?? '✨');
