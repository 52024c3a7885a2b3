import { callWrite, refusalText } from '../../core/backend/requests';

export { refusalText };

/**
 * Returns "quotaReached" if the backend refuses a read because of its daily limit, so that this doesn't count
 * as a failure.
 */
export async function orQuotaReached<A extends { error: unknown }>(
  request: PromiseLike<A>,
): Promise<A | 'quotaReached'> {
  const response = await request;
  return response.error && refusalText(response.error) ? 'quotaReached' : response;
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
