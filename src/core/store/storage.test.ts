/*
 * Fills a tiny fake `localStorage` to check what is given up when space runs out.
 */
import { storage } from './storage';

/** A `localStorage` with a limit of 200 characters. */
class Small {
  setItem(key: string, value: string) {
    // The old value of the key doesn't count, since it is about to be replaced.
    const otherEntries = Object.entries(this).filter(([name]) => name !== key);
    if ([...otherEntries, [key, value]].join('').length > 200) throw new Error('QuotaExceededError');
    Object.assign(this, { [key]: value });
  }
  getItem(key: string) {
    return (this as Record<string, any>)[key] ?? null;
  }
  removeItem(key: string) {
    delete (this as Record<string, any>)[key];
  }
}

test('deletes cached data if storage is full, then falls back to memory', async () => {
  const device = new Small();
  Object.defineProperty(globalThis, 'localStorage', { value: device, configurable: true });
  await storage.set('draft', 'Hello');
  await storage.set('@zuzez_cache:thread:a', 'x'.repeat(150));
  // The draft takes 11 characters and the cached thread 172; these 57 more would make 240, so the
  // thread has to go.
  await storage.set('ticket', 'y'.repeat(50));
  expect({ ...device }).toEqual({ draft: 'Hello', ticket: 'y'.repeat(50) });
  // Too long even for an empty device, so it is readable but not among the device's keys.
  await storage.set('film', 'z'.repeat(300));
  expect([await storage.get('film'), await storage.get('draft')]).toEqual(['z'.repeat(300), 'Hello']);
  expect(Object.keys(device)).toEqual(['draft', 'ticket']);
});
