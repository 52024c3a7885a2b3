import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { RpcResult } from '../records';

interface AttendedEvent {
  id: string;
  title: string | null;
  event_date: string | null;
  /** How many people came. */
  attendees: number;
  /** How many said so. */
  going: number;
}

/** Who really came to a host's events, in numbers alone. */
export interface AttendanceSummary {
  totalCheckins: number;
  totalAttendees: number;
  totalGoing: number;
  /** Of 100 who said they would go; more when others came too. Null: nobody said so. */
  showUpRate: number | null;
  /** Who came to several events. */
  repeatVisitors: number;
  /** Of 100 who came. */
  repeatRate: number;
  busiestDay: string | null;
  /** The most visited first. */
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

/** Of the signed-in host; undefined when it could not be read. */
export async function getOwnerAttendance(): Promise<AttendanceSummary | undefined> {
  const row = await callRead('getOwnerAttendance', () => backendClient.rpc('owner_attendance').single());
  return row && toAttendanceSummary(row);
}
