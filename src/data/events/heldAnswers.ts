import { storage } from '../../core/store/storage';
import type { RsvpStatus } from '../records';

type Held = Record<string, RsvpStatus>;

const keyOf = (userId: string) => `@zuzez_answers_${userId}`;

let last: Promise<unknown> = Promise.resolve();
/** Changes follow each other, so that none overwrites another. */
function change(userId: string, how: (held: Held) => Held) {
  last = last.then(async () => storage.setJson(keyOf(userId), how(await HeldAnswers.all(userId))));
  return last;
}

/** Answers that were given without a connection, by event: the last one counts. */
export const HeldAnswers = {
  all: async (userId: string): Promise<Held> => (await storage.getJson<Held>(keyOf(userId))) ?? {},
  hold: (userId: string, eventId: string, status: RsvpStatus) =>
    change(userId, (held) => ({ ...held, [eventId]: status })),
  drop: (userId: string, eventId: string) => change(userId, ({ [eventId]: _, ...others }) => others),
  forget: (userId: string) => storage.remove(keyOf(userId)),
};
