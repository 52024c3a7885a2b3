import { callStore, type StoreOptions } from '../../core/backend/requests';

/**
 * Calls a function that switches something on or off. Returns the new total, or false if nothing was stored.
 */
export const storeAndCount = async (
  label: string,
  request: () => PromiseLike<{ data: number | null; error: unknown }>,
  options?: StoreOptions,
): Promise<number | false> =>
  ((await callStore(label, [request], { ...options, throwsRefusal: true })) as number | null) ?? false;
