import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type LatLon, latLonOf } from '../../core/geo';
import { instantAt, localDay } from '../../core/time/time';
import { CheckInManager } from '../events/door/checkInManager';
import { isOver } from '../events/eventHours';
import type { Event } from '../records';

const MAX_STOPS = 200;
const MAX_CROSSINGS = 100;

/** An upcoming or running event with the user's RSVP, and its location. */
export interface PlannedStop extends LatLon {
  id: string;
  user_id: string;
  event_id: string;
  /** "<day>T<time>"; midnight if the event has no time. */
  checked_in_at: string;
  events: Pick<
    Event,
    'id' | 'title' | 'lat' | 'lon' | 'city' | 'event_date' | 'event_time' | 'end_date' | 'end_time'
  >;
}

const stopTime = ({ checked_in_at }: PlannedStop) => {
  const [day, time] = checked_in_at.split('T');
  return (instantAt(day, time) ?? instantAt(day))?.getTime() ?? 0;
};

async function readStops(userId: string): Promise<PlannedStop[] | undefined> {
  const rows = await callRead('PathMap.stops', () =>
    backendClient
      .from('event_rsvps')
      .select(
        'id, user_id, event_id, events!inner(id, title, lat, lon, city, event_date, event_time, end_date, end_time)',
      )
      .eq('user_id', userId)
      .in('status', ['going', 'maybe'])
      .gte('events.ends_on', localDay())
      .is('events.deleted_at', null)
      .neq('events.status', 'cancelled')
      .order('created_at', { ascending: false })
      .limit(MAX_STOPS),
  );
  return rows
    ?.flatMap(({ events, ...rsvp }) => {
      const spot = latLonOf(events);
      const checked_in_at = `${events.event_date}T${events.event_time || '00:00:00'}`;
      return spot && !isOver(events, new Date()) ? [{ ...rsvp, ...spot, checked_in_at, events }] : [];
    })
    .sort((a, b) => stopTime(a) - stopTime(b));
}

/** Reads the people to whom the user gave a star on the path map. */
const readStars = (userId: string) =>
  callRead('PathMap.stars', () =>
    backendClient.from('path_stars').select('to_user_id').eq('from_user_id', userId).is('event_id', null),
  );

/** Returns the user's planned events and crossed paths; undefined if a request fails. */
export async function readPathMap(userId: string) {
  const [stops, crossings, stars] = await Promise.all([
    readStops(userId),
    CheckInManager.getCrossedPaths(userId, { limit: MAX_CROSSINGS }),
    readStars(userId),
  ]);
  if (!stops || !crossings || !stars) return undefined;
  return { stops, crossings, starredIds: stars.map(({ to_user_id }) => to_user_id) };
}

/** Sends sparks, one per person and day. Returns the number of recipients; undefined if the request fails. */
export const sendSparks = (p_sender_id: string, p_recipient_ids: string[]) =>
  callRead('PathMap.spark', () =>
    backendClient.rpc('send_spark_notifications', { p_sender_id, p_recipient_ids }),
  );
