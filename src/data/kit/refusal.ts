import { callWrite, refusalText } from '../../core/backend/requests';

export { refusalText };

/** For reads that the backend answers only so often a day: its no is an answer too, and no failure. */
export async function orEnough<A extends { error: unknown }>(request: PromiseLike<A>): Promise<A | 'enough'> {
  const answer = await request;
  return answer.error && refusalText(answer.error) ? 'enough' : answer;
}

/** Whether it is stored; if not, the backend's own reason where it gave one. */
export async function storeOrReason(
  label: string,
  request: () => PromiseLike<{ error: unknown }>,
  options?: Parameters<typeof callWrite>[2],
) {
  let reason: string | null = null;
  const isStored = await callWrite(
    label,
    [
      async () => {
        const answer = await request();
        reason = refusalText(answer.error);
        return answer;
      },
    ],
    options,
  );
  return { isStored, reason: reason as string | null };
}
