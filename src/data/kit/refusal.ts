import { callWrite, refusalText } from '../../core/backend/requests';

export { refusalText };

/** For reads that the backend answers only so often a day: its no is an answer too, and no failure. */
export async function orQuotaReached<A extends { error: unknown }>(
  request: PromiseLike<A>,
): Promise<A | 'enough'> {
  const response = await request;
  return response.error && refusalText(response.error) ? 'enough' : response;
}

/** Whether it is stored; if not, the backend's own reason where it gave one. */
export async function storeWithReason(
  label: string,
  request: () => PromiseLike<{ error: unknown }>,
  options?: Parameters<typeof callWrite>[2],
) {
  let reason: string | null = null;
  const isStored = await callWrite(
    label,
    [
      async () => {
        const response = await request();
        reason = refusalText(response.error);
        return response;
      },
    ],
    options,
  );
  return { isStored, reason: reason as string | null };
}
