import { NETWORK_ERROR } from './networkError';
import { abortAfter } from './requestTimeout';

test('aborts on timeout and when the caller aborts', async () => {
  const silent = (signal: AbortSignal) =>
    new Promise<never>((_, reject) => {
      signal.onabort = () => reject(new Error('given up'));
    });
  await expect(abortAfter(20, silent)).rejects.toThrow(NETWORK_ERROR);
  const caller = new AbortController();
  const request = abortAfter(60_000, silent, caller.signal);
  caller.abort();
  await expect(request).rejects.toThrow('given up');
});
