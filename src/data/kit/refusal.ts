import { refusalText } from '../../core/backend/requests';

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
