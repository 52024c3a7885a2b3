import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type BroadcastListener, watchBroadcasts } from '../kit/broadcasts';
import type { RpcResult } from '../records';

export type BoardPeriod = 'Weekly' | 'Monthly' | 'All-Time';
export type LeaderboardEntry = RpcResult<'score_board'>[number];

/** Returns the fifty highest scores of users who were active in the period. */
export const readScoreBoard = (period: BoardPeriod): Promise<LeaderboardEntry[] | undefined> =>
  callRead('readScoreBoard', () => backendClient.rpc('score_board', { p_period: period })) as Promise<
    LeaderboardEntry[] | undefined
  >;

/**
 * Subscribes to new scores by user ID. `applyScores` returns whether it could apply them; otherwise, and when
 * a user may have left the board, `read` refetches.
 */
export function watchScoreBoard(applyScores: (scores: Record<string, number>) => boolean, read: () => void) {
  const readers: BroadcastListener[] = [
    { kind: 'scores', read, applyUpdate: applyScores },
    // Broadcasts without a payload cause a refetch; others need no action.
    { kind: 'leaders', read, applyUpdate: () => true },
  ];
  const unsubscribers = readers.map((reader) => watchBroadcasts('leaderboard_rt', reader));
  return () => {
    for (const end of unsubscribers) end();
  };
}
