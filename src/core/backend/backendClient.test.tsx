import { backendClient, hasFailedSince } from './backendClient';

const JSON_TYPE = 'application/json; charset=utf-8';
const answers: [what: string, status: number, text: string, type: string, result: unknown][] = [
  ['zero bytes', 200, '', JSON_TYPE, 'no answer'],
  ['part of an array', 200, '[{"id":"1"},{"i', JSON_TYPE, 'no answer'],
  ['part of an object', 200, '{"ids":["1"],"at', JSON_TYPE, 'no answer'],
  ['a complete object', 200, '{"ids":["1"]}', JSON_TYPE, { ids: ['1'] }],
  ['all', 200, '[{"id":"1"}, \n {"id":"2"}]', JSON_TYPE, [{ id: '1' }, { id: '2' }]],
  ['an empty array', 200, '[]', JSON_TYPE, []],
  ['status 201 without a body', 201, '', '', null],
];
test.each(answers)('handles a response that ends after %s', async (_, status, text, type, result) => {
  const headers = new Headers(type ? { 'content-type': type } : {});
  const response = { ok: true, status, headers, text: async () => text } as Response;
  jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(response);
  const since = Date.now();
  const { data, status: responseStatus } = await backendClient.from('events').select('id');
  expect(responseStatus ? data : 'no answer').toEqual(result);
  if (!responseStatus) expect(hasFailedSince(since)).toBe(true);
});
