import { messageOf } from '../../core/text/mask';

/** The backend's own no ("permission denied: wait for them to accept") as a sentence for the user, else null. */
export function refusalText(error: unknown): string | null {
  const reason = /^(?:permission denied|invalid input): (.+)$/s.exec(messageOf(error))?.[1];
  return reason ? `${reason[0].toUpperCase()}${reason.slice(1)}.` : null;
}

/** For reads that the backend answers only so often a day: its no is an answer too, and no failure. */
export async function orEnough<A extends { error: unknown }>(request: PromiseLike<A>): Promise<A | 'enough'> {
  const answer = await request;
  return answer.error && refusalText(answer.error) ? 'enough' : answer;
}
