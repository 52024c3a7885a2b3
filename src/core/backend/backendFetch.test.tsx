import { PostgrestClient } from '@supabase/postgrest-js';
import { backendFetch } from './backendFetch';

test('an answer whose line broke on an Android phone is none, and not "there is nothing"', async () => {
  const client = new PostgrestClient('https://a.example', { fetch: backendFetch, retry: false });
  const ask = async (status: number, text: string, type?: string) => {
    const headers = new Headers(type ? { 'content-type': type } : {});
    const answer = { ok: true, status, headers, text: async () => text } as Response;
    jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(answer);
    const { data, error } = await client.from('events').select();
    return error ? 'failed' : data;
  };
  expect(await ask(200, '', 'application/json; charset=utf-8')).toBe('failed');
  expect(await ask(200, '[]', 'application/json; charset=utf-8')).toEqual([]);
  // What was stored, and nobody wants to see.
  expect(await ask(204, '')).toBeNull();
});
