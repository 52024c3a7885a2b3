import { readOwnRow, storeLate } from '../../core/backend/ownRow';
import { hiding } from '../../core/store/hiding';
import { tell } from '../../core/tell';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { PanicMode } from '../../data/people/panicMode';
import { UserManager } from '../../data/people/userManager';
import type { OwnProfile, Update } from '../../data/records';
import { NOT_SEEN_YET } from '../../shell/identity/useUnsentChoice';

export type SwitchColumn = 'is_discoverable' | 'show_online' | 'share_events';
interface Choice {
  column: SwitchColumn;
  isOn: boolean;
  at: number;
}
type StoreProfile = (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;

const UNSAVED = 'Could not save that setting. Try again.';
const PATIENCE_MS = 2000;
/** All that is not stored yet leaves as one. */
const ID = 'switches';

/** Screens that show at once what they store; without one, the profile hears of it. */
const screens = new Set<StoreProfile>();
/** When the choice was written that leaves as soon as it is made. */
let fresh = '';

const outbox = createOutbox<{ choices: Choice[] }, true>({
  name: 'switch',
  async deliver({ userId, created_at, choices }) {
    const isFresh = created_at === fresh;
    fresh = '';
    const send = async (meant: Choice[]): Promise<true> => {
      // Whoever disappears has all of them off, and a newer choice holds these too.
      if ((await hiding.isOn(userId)) || outbox.all()[0]?.created_at !== created_at) return true;
      const changes = Object.fromEntries(meant.map(({ column, isOn }) => [column, isOn]));
      const [store = (sent: typeof changes) => UserManager.updateProfile(userId, sent)] = screens;
      if (meant.length && !(await store(changes))) throw new Error('refused');
      if (meant.length < choices.length) tell(UNSAVED, 'error');
      return true;
    };
    if (isFresh) return send(choices);
    // Another device may have had the last word: an old choice must not show somebody who hides since.
    const isSent = await storeLate(userId, (row, editedAt) =>
      send(choices.filter(({ column, isOn, at }) => !isOn || row[column] || editedAt <= at)),
    );
    if (!isSent) throw new Error(NO_CONNECTION);
    return true;
  },
  // What was stored without an answer is sent once more: the screen knows it then.
  async find({ userId, choices }) {
    const row = await readOwnRow(userId);
    return row && choices.some(({ column, isOn }) => row[column] !== isOn) ? null : undefined;
  },
  onRefused() {
    outbox.drop(ID);
    tell(UNSAVED, 'error');
  },
});

PanicMode.watch(() => {
  if (PanicMode.get()?.state === 'going') outbox.drop(ID);
});

/** Who sees what of the person, as chosen here: it goes out also when the app is closed, or once there is a connection. */
export const ownSwitches = {
  ...outbox,

  /** Answers its own end. */
  storeWith(store: StoreProfile) {
    screens.add(store);
    return () => void screens.delete(store);
  },

  set(userId: string, column: SwitchColumn, isOn: boolean) {
    const waiting = outbox.all()[0]?.choices ?? [];
    const others = waiting.filter((one) => one.column !== column);
    const { created_at } = outbox.post(userId, {
      id: ID,
      choices: [...others, { column, isOn, at: Date.now() }],
    });
    fresh = waiting.length ? '' : created_at;
    setTimeout(() => {
      if (outbox.all()[0]?.created_at === created_at) tell(NOT_SEEN_YET, 'warning');
    }, PATIENCE_MS);
  },
};
