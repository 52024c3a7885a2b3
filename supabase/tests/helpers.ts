import type { Person, TestBackend } from '../../server/testing';
import { addDays, localDay } from '../../src/core/time/time';

/** Returns the response's data, or throws its error. */
export async function unwrap(call: PromiseLike<{ data: any; error: any }>) {
  const { data, error } = await call;
  if (error) throw new Error(error.message);
  return data;
}

/** Returns the response's error message, if it has one. */
export const errorMessage = (response: { error: { message: string } | null }) => response.error?.message;

/** Returns the South African date this many days from today. */
export const daysAhead = (days = 0) => addDays(localDay(), days);

/** Inserts an event that takes place today; returns its id. */
export const addEvent = (backend: TestBackend, author: { id: string }, row: Record<string, unknown> = {}) =>
  backend.insert('events', { author_id: author.id, title: 'Jazz night', event_date: daysAhead(), ...row });

/** Stores that one user follows another, without the API's checks. */
export const addFollow = (backend: TestBackend, follower: Person, followed: Person) =>
  backend.insert('follows', { follower_id: follower.id, following_id: followed.id });

/** Blocks a user through the API; returns the response. */
export const block = (who: Person, blocked: Person) =>
  who.client.from('user_blocks').insert({ blocker_id: who.id, blocked_id: blocked.id });
