import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore } from '../../../core/backend/requests';

/** Crowd reports of the last 45 minutes by level, and the viewer's own one. */
export interface CrowdVotes {
  totals: Record<number, number>;
  mine: number | null;
}

export const CrowdVotes = {
  async fetch(eventId: string): Promise<CrowdVotes | undefined> {
    const rows = await callRead('CrowdVotes.fetch', () =>
      backendClient.rpc('event_crowd', { p_event_id: eventId }),
    );
    return (
      rows && {
        totals: Object.fromEntries(rows.map(({ level, total }) => [level, total])),
        mine: rows.find(({ mine }) => mine)?.level ?? null,
      }
    );
  },

  /** Replaces the user's earlier vote. Votes expire after 45 minutes. */
  vote: (event_id: string, user_id: string, level: number) =>
    callStore('CrowdVotes.vote', () =>
      backendClient
        .from('event_crowd_votes')
        .upsert({ event_id, user_id, level }, { onConflict: 'event_id,user_id' }),
    ),
};
