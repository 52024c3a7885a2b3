import { eventShareUrl } from '../../core/text/shareText';
import { HOUR_MS, likelyEnd } from '../../core/time/time';
import type { PresentPerson } from '../../data/events/night/presence';
import type { Event } from '../../data/records';

const MAX_GROUPS = 3;

export interface RideGroup {
  area: string;
  people: PresentPerson[];
}

/** Returns whether people may look for a ride: from an hour before the end until half an hour after. */
export function isTimeToGoHome(event: Event, now: Date) {
  const end = event.event_date ? likelyEnd(event)?.getTime() : undefined;
  return end !== undefined && now.getTime() >= end - HOUR_MS && now.getTime() <= end + HOUR_MS / 2;
}

/** Groups people by home area and returns the three largest groups. */
export function groupByHomeArea(people: readonly PresentPerson[]): RideGroup[] {
  const groups = new Map<string, PresentPerson[]>();
  for (const person of people) {
    const area = person.city?.trim() || 'Nearby';
    groups.set(area, [...(groups.get(area) ?? []), person]);
  }
  return [...groups]
    .map(([area, members]) => ({ area, people: members }))
    .sort((a, b) => b.people.length - a.people.length)
    .slice(0, MAX_GROUPS);
}

/** Returns the message that invites a group to share a ride. */
export const rideInviteText = (eventId: string, { area, people }: RideGroup) =>
  [
    `🚗 Safe Group Ride from ${area}`,
    `Members: ${people.map(({ name }) => name || 'Someone').join(', ')}`,
    `Join up: ${eventShareUrl(eventId)}`,
  ].join('\n');
