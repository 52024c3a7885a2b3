/*
 * Runs tables of links through `parseLink` and `isBrokenLink`. The first table fixes the target or
 * null for each link, the second tells damaged targets from addresses that name no target at all.
 */
import { isBrokenLink, parseLink } from './parseLink';

/**
 * Has the form of a UUID, so `parseLink` returns it as `id`. Other profile names are returned as
 * `username`.
 */
const PERSON = '0c5e1d1c-5a0f-4d0e-9a59-0f4b8a7f3c21';

// Damaged URLs are logged to the console.
beforeAll(() => void jest.spyOn(console, 'warn').mockImplementation(() => {}));

// A username may contain dots, so "lebo.)" loses only the bracket, while the event id "abc123."
// loses its dot. "%2e%2e%2fadmin" is decoded to "../admin" before the check, which rejects dots
// and slashes. An id of 65 characters is one over the limit. A bad invitation code still gives a
// `join` target, with `code: null`.
test.each([
  ['zuzez://event/abc123', { to: 'event', id: 'abc123' }],
  ['https://zuzez.example/event/abc123?ref=x', { to: 'event', id: 'abc123' }],
  ['zuzez://event/abc123?group=north', { to: 'event', id: 'abc123' }],
  ['https://zuzez.example/?event=abc123', { to: 'event', id: 'abc123' }],
  ['https://zuzez.example/?reel=r9#top', { to: 'reel', id: 'r9' }],
  ['https://zuzez.example/reel/r9', { to: 'reel', id: 'r9' }],
  // Copied together with the punctuation of a sentence.
  ['https://zuzez.example/event/abc123.', { to: 'event', id: 'abc123' }],
  ['https://zuzez.example/?event=abc123)', { to: 'event', id: 'abc123' }],
  ['https://zuzez.example/profile/lebo.)', { to: 'profile', username: 'lebo.' }],
  ['https://zuzez.example/join?ref=3B9FA07C.', { to: 'join', code: '3B9FA07C' }],
  [`zuzez://profile/${PERSON}`, { to: 'profile', id: PERSON }],
  ['https://zuzez.example/profile/lebo.m_1', { to: 'profile', username: 'lebo.m_1' }],
  ['https://zuzez.example/profile/@lebo', { to: 'profile', username: 'lebo' }],
  ['https://zuzez.example/join?ref=3B9FA07C', { to: 'join', code: '3B9FA07C' }],
  ['https://zuzez.example/join/?ref=3B9FA07C', { to: 'join', code: '3B9FA07C' }],
  ['zuzez://join?ref=a,b', { to: 'join', code: null }],
  // An empty id doesn't fall back to the next match in the link.
  ['https://zuzez.example/event/?reel=r9', null],
  ['zuzez://event/%2e%2e%2fadmin', null],
  ['zuzez://event/%E0%A4', null],
  [`zuzez://event/${'a'.repeat(65)}`, null],
  ['zuzez://profile/a,id.neq.0', null],
  ['https://zuzez.example/explore', null],
  ['', null],
  [null, null],
])('parseLink(%s)', (link, expected) => expect(parseLink(link)).toEqual(expected));

test.each([
  ['https://zuzez.example/event/%2e%2e%2fadmin', true],
  ['zuzez://event/', true],
  ['zuzez://event/abc123', false],
  ['zuzez://explore', false],
  ['zuzez://new-password#access_token=a', false],
])('isBrokenLink(%s) is %s', (link, isBroken) => expect(isBrokenLink(link)).toBe(isBroken));
