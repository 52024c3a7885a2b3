import { callWrite, refusalText } from '../../core/backend/requests';

export { refusalText };

/**
 * For reads with a daily limit: returns "enough" when the limit is reached, so that it doesn't count as a
 * failure.
 */
export async function orQuotaReached<A extends { error: unknown }>(
  request: PromiseLike<A>,
): Promise<A | 'enough'> {
  const response = await request;
  return response.error && refusalText(response.error) ? 'enough' : response;
}

/** Returns whether the write was stored, and otherwise the backend's reason if there is one. */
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
