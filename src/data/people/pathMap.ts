import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type LatLon, latLonOf } from '../../core/geo';
import { instantAt, localDay } from '../../core/time/time';
import { CheckInManager } from '../events/door/checkInManager';
import { isOver } from '../events/eventHours';
import type { Event, Row } from '../records';

const MAX_STOPS = 200;
const MAX_PATHS = 500;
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

/** A past route from one Touch Down to the next. */
export type PathSegment = Pick<Row<'user_paths'>, 'origin_lat' | 'origin_lon' | 'dest_lat' | 'dest_lon'>;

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

const readPaths = (userId: string): Promise<PathSegment[] | undefined> =>
  callRead('PathMap.paths', () =>
    backendClient
      .from('user_paths')
      .select('origin_lat, origin_lon, dest_lat, dest_lon')
      .eq('user_id', userId)
      .order('created_at', { ascending: false })
      .limit(MAX_PATHS),
  );

/** Reads the people to whom the user gave a star on the path map. */
const readStars = (userId: string) =>
  callRead('PathMap.stars', () =>
    backendClient.from('path_stars').select('to_user_id').eq('from_user_id', userId).is('event_id', null),
  );

/** Returns the user's planned events, past routes and crossed paths; undefined if a request fails. */
export async function readPathMap(userId: string) {
  const [stops, paths, crossings, stars] = await Promise.all([
    readStops(userId),
    readPaths(userId),
    CheckInManager.getCrossedPaths(userId, { limit: MAX_CROSSINGS }),
    readStars(userId),
  ]);
  if (!stops || !paths || !crossings || !stars) return undefined;
  return { stops, paths, crossings, starredIds: stars.map(({ to_user_id }) => to_user_id) };
}

/** Sends sparks, one per person and day. Returns the number of recipients; undefined if the request fails. */
export const sendSparks = (p_sender_id: string, p_recipient_ids: string[]) =>
  callRead('PathMap.spark', () =>
    backendClient.rpc('send_spark_notifications', { p_sender_id, p_recipient_ids }),
  );
