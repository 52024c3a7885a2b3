import { callStore, type StoreOptions } from '../../core/backend/requests';

/** Switches something on or off by a function that answers how many have it on by now; false when it was not stored. */
export const storeAndCount = async (
  label: string,
  request: () => PromiseLike<{ data: number | null; error: unknown }>,
  options?: StoreOptions,
): Promise<number | false> =>
  ((await callStore(label, [request], { ...options, throwsRefusal: true })) as number | null) ?? false;
