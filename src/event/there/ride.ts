import { eventShareUrl } from '../../core/text/shareText';
import { HOUR, likelyEnd } from '../../core/time/time';
import type { Present } from '../../data/events/night/presence';
import type { Event } from '../../data/records';

const MOST_GROUPS = 3;

export interface RideGroup {
  area: string;
  people: Present[];
}

/** From an hour before the end until half an hour after it people look for a way home. */
export function isGoingHome(event: Event, now: Date) {
  const end = event.event_date ? likelyEnd(event)?.getTime() : undefined;
  return end !== undefined && now.getTime() >= end - HOUR && now.getTime() <= end + HOUR / 2;
}

/** Who lives in the same area: the three largest groups. */
export function homeGroups(people: readonly Present[]): RideGroup[] {
  const groups = new Map<string, Present[]>();
  for (const person of people) {
    const area = person.city?.trim() || 'Nearby';
    groups.set(area, [...(groups.get(area) ?? []), person]);
  }
  return [...groups]
    .map(([area, members]) => ({ area, people: members }))
    .sort((a, b) => b.people.length - a.people.length)
    .slice(0, MOST_GROUPS);
}

/** What somebody sends to the others of their group. */
export const rideText = (eventId: string, { area, people }: RideGroup) =>
  [
    `🚗 Safe Group Ride from ${area}`,
    `Members: ${people.map(({ name }) => name || 'Someone').join(', ')}`,
    `Join up: ${eventShareUrl(eventId)}`,
  ].join('\n');
