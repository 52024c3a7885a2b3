import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/** Reads an event's public line-up, sessions and current act in one request. */
export const readPublicProgramme = (eventId: string) =>
  callRead('readPublicProgramme', () =>
    backendClient
      .from('events')
      .select(
        `acts:event_lineup(id, name, role, stage, set_date, set_start, set_end, bio),
        sessions:event_sessions(id, title, speaker, room, session_date, start_time, end_time, description, is_live, went_live_at),
        playing:event_now_playing(lineup_id, artist_name, started_at)`,
      )
      .eq('id', eventId)
      .is('acts.deleted_at', null)
      .eq('playing.is_active', true)
      .order('position', { referencedTable: 'acts' })
      .order('created_at', { referencedTable: 'acts' })
      .order('position', { referencedTable: 'sessions' })
      .order('created_at', { referencedTable: 'sessions' })
      .maybeSingle(),
  );

export type PublicProgramme = NonNullable<Awaited<ReturnType<typeof readPublicProgramme>>>;
