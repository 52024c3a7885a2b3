/** Returns an option's share of all votes in percent, or 0 without votes. */
export const votePercentage = (count: number, total: number) =>
  total > 0 ? Math.round((count / total) * 100) : 0;

export const voteCountText = (total: number) => `${total} ${total === 1 ? 'vote' : 'votes'}`;

export const sumVotes = (counts: readonly number[]) => counts.reduce((total, count) => total + count, 0);
