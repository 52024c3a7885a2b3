import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type NewsReader, watchNews } from '../kit/news';
import type { Answer } from '../records';

export type BoardPeriod = 'Weekly' | 'Monthly' | 'All-Time';
export type Leader = Answer<'score_board'>[number];

/** The fifty highest scores of those who were here in that time. */
export const readScoreBoard = (period: BoardPeriod): Promise<Leader[] | undefined> =>
  callRead('readScoreBoard', () => backendClient.rpc('score_board', { p_period: period })) as Promise<
    Leader[] | undefined
  >;

/** Hears by id the new scores of those who show where they are; `read` when somebody may have left the board. */
export function watchScoreBoard(take: (scores: Record<string, number>) => void, read: () => void) {
  const readers: NewsReader[] = [
    {
      kind: 'scores',
      read,
      take(scores) {
        take(scores);
        return true;
      },
    },
    // Told with nothing to take, it has everybody read.
    { kind: 'leaders', read, take: () => true },
  ];
  const ends = readers.map((reader) => watchNews('leaderboard_rt', reader));
  return () => {
    for (const end of ends) end();
  };
}
