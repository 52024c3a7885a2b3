import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { RpcResult } from '../records';

interface AttendedEvent {
  id: string;
  title: string | null;
  event_date: string | null;
  attendees: number;
  going: number;
}

/** Attendance of a host's events, as anonymous counts. */
export interface AttendanceSummary {
  totalCheckins: number;
  totalAttendees: number;
  totalGoing: number;
  /**
   * Check-ins divided by "going" RSVPs, in percent. Walk-ins can raise it above 100. Null without "going"
   * RSVPs.
   */
  showUpRate: number | null;
  /** Number of people who attended several events. */
  repeatVisitors: number;
  /** Repeat visitors divided by all attendees, in percent. */
  repeatRate: number;
  busiestDay: string | null;
  /** Sorted by attendance, highest first. */
  perEvent: AttendedEvent[];
}

const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const toPercent = (part: number, whole: number) => Math.round((100 * part) / whole);

function toAttendanceSummary(row: RpcResult<'owner_attendance'>[number]): AttendanceSummary {
  const { checkins, attendees, going, regulars, busiest_day, events } = row;
  return {
    totalCheckins: checkins,
    totalAttendees: attendees,
    totalGoing: going,
    showUpRate: going ? toPercent(checkins, going) : null,
    repeatVisitors: regulars,
    repeatRate: attendees ? toPercent(regulars, attendees) : 0,
    busiestDay: DAYS[busiest_day] ?? null,
    perEvent: events as unknown as AttendedEvent[],
  };
}

/** Returns the attendance of the signed-in host's events; undefined if the request fails. */
export async function getOwnerAttendance(): Promise<AttendanceSummary | undefined> {
  const row = await callRead('getOwnerAttendance', () => backendClient.rpc('owner_attendance').single());
  return row && toAttendanceSummary(row);
}
