import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type BroadcastListener, watchBroadcasts } from '../kit/broadcasts';
import type { RpcResult } from '../records';

export type BoardPeriod = 'Weekly' | 'Monthly' | 'All-Time';
export type LeaderboardEntry = RpcResult<'score_board'>[number];

/** The fifty highest scores of those who were here in that time. */
export const readScoreBoard = (period: BoardPeriod): Promise<LeaderboardEntry[] | undefined> =>
  callRead('readScoreBoard', () => backendClient.rpc('score_board', { p_period: period })) as Promise<
    LeaderboardEntry[] | undefined
  >;

/**
 * Hears by id the new scores of those who show where they are; `take` answers whether it could take them over. `read`
 * is for when it could not, and when somebody may have left the board.
 */
export function watchScoreBoard(take: (scores: Record<string, number>) => boolean, read: () => void) {
  const readers: BroadcastListener[] = [
    { kind: 'scores', read, take },
    // Told with nothing to take over, it has everybody read.
    { kind: 'leaders', read, take: () => true },
  ];
  const unsubscribers = readers.map((reader) => watchBroadcasts('leaderboard_rt', reader));
  return () => {
    for (const end of unsubscribers) end();
  };
}
