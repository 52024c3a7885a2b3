import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/** How many, and never who: people in hiding are counted too. */
export interface EventCounts {
  going: number;
  maybe: number;
  not_going: number;
  waitlist: number;
  vibes: number;
  /** Who is there now, touched down or let in at the door: the event's own `here_count`. */
  here: number;
  touchdowns: number;
  /** Let in at the door: on this day of a festival, on all of them once it is over. */
  door: number;
  /** Everybody who was there on any day: touched down, let in at the door, or both. */
  came: number;
  echoes: number;
  /** In the event's chat room. */
  messages: number;
  followers: number;
  sport_followers: number;
  /** Places taken, by tier id. */
  tiers: Record<string, number>;
  /** The mean, told to the event's team alone; null when nobody rated it. */
  rating?: number | null;
  /** Who is going and on the line-up, told to the team alone: their tickets ask for no money. */
  acts?: number;
}

/** Undefined when they could not be read. */
export const readEventCounts = (eventId: string) =>
  callRead('readEventCounts', () => backendClient.rpc('event_counts', { p_event_id: eventId })) as Promise<
    EventCounts | undefined
  >;

/** Who is let in while it is on; afterwards everybody who was there, as the recap says: some never passed the door. */
export const checkedIn = ({ door, came }: EventCounts, isOver: boolean) => (isOver ? came : door);
