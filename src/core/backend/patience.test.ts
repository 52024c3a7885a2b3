import { NO_LINE } from './noLine';
import { within } from './patience';

test('a line that says nothing ends the wait, and so does whoever asked', async () => {
  const silent = (signal: AbortSignal) =>
    new Promise<never>((_, reject) => {
      signal.onabort = () => reject(new Error('given up'));
    });
  await expect(within(20, silent)).rejects.toThrow(NO_LINE);
  const asker = new AbortController();
  const asked = within(60_000, silent, asker.signal);
  asker.abort();
  await expect(asked).rejects.toThrow('given up');
});
