import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/** Anonymous counts of an event. They include people whose names aren't visible. */
export interface EventCounts {
  going: number;
  maybe: number;
  not_going: number;
  waitlist: number;
  vibes: number;
  /** People there now, by Touch Down or door check-in. Equals the event's `here_count`. */
  here: number;
  touchdowns: number;
  /** Door check-ins: of the current day at a festival, of all days after its end. */
  door: number;
  /** Number of people who attended on any day, by Touch Down or door check-in. */
  came: number;
  echoes: number;
  /** Messages in the event's chat room. */
  messages: number;
  followers: number;
  sport_followers: number;
  /** Taken seats by tier ID. */
  tiers: Record<string, number>;
  /** Average rating, visible to the event's team only; null without ratings. */
  rating?: number | null;
  /** Performers among the guests, who don't pay. Visible to the event's team only. */
  acts?: number;
}

/** Returns the event's counts; undefined if the request fails. */
export const readEventCounts = (eventId: string) =>
  callRead('readEventCounts', () => backendClient.rpc('event_counts', { p_event_id: eventId })) as Promise<
    EventCounts | undefined
  >;

/**
 * Returns door check-ins during the event, and all attendees afterwards, because some never pass the door.
 */
export const checkedIn = ({ door, came }: EventCounts, isOver: boolean) => (isOver ? came : door);
