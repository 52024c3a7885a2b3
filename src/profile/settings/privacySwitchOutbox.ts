import { readOwnProfileRow, sendDelayedEdit } from '../../core/backend/ownProfileRow';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { showToast } from '../../core/toast';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { PanicMode } from '../../data/people/panicMode';
import { UserManager } from '../../data/people/userManager';
import type { OwnProfile, Update } from '../../data/records';
import { NOT_SAVED_TEXT } from '../../shell/identity/useUnsentIdentityChange';

export type SwitchColumn = 'is_discoverable' | 'show_online' | 'share_events';
interface SwitchChoice {
  column: SwitchColumn;
  isOn: boolean;
  at: number;
}
type StoreProfile = (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;

const SAVE_FAILED_TEXT = 'Could not save that setting. Try again.';
const UNSENT_NOTICE_DELAY_MS = 2000;
/** All unsent changes share one outbox entry. */
const ENTRY_ID = 'switches';

/** Update functions of mounted screens, which then show the change at once. */
const storesOfScreens = new Set<StoreProfile>();
/** Creation time of the entry that is sent immediately. */
let latestChoiceAt = '';

const outbox = createOutbox<{ choices: SwitchChoice[] }, true>({
  name: 'switch',
  async deliver({ userId, created_at, choices }) {
    const isFresh = created_at === latestChoiceAt;
    latestChoiceAt = '';
    const send = async (validChoices: SwitchChoice[]): Promise<true> => {
      // Skip if the user has disappeared, which turns everything off, or if a newer entry contains these
      // changes.
      if ((await pendingPrivacyChange.isDisappearing(userId)) || outbox.all()[0]?.created_at !== created_at)
        return true;
      const changes = Object.fromEntries(validChoices.map(({ column, isOn }) => [column, isOn]));
      const [store = (update: typeof changes) => UserManager.updateProfile(userId, update)] = storesOfScreens;
      if (validChoices.length && !(await store(changes))) throw new Error('refused');
      if (validChoices.length < choices.length) showToast(SAVE_FAILED_TEXT, 'error');
      return true;
    };
    if (isFresh) return send(choices);
    // Another device may have turned the setting off later: an old entry must not turn it on again.
    const isSent = await sendDelayedEdit(userId, (row, editedAt) =>
      send(choices.filter(({ column, isOn, at }) => !isOn || row[column] || editedAt <= at)),
    );
    if (!isSent) throw new Error(NO_CONNECTION);
    return true;
  },
  // Resend after a lost response, so that the screen receives the stored row.
  async find({ userId, choices }) {
    const row = await readOwnProfileRow(userId);
    return row && choices.some(({ column, isOn }) => row[column] !== isOn) ? null : undefined;
  },
  onRefused() {
    outbox.drop(ENTRY_ID);
    showToast(SAVE_FAILED_TEXT, 'error');
  },
});

PanicMode.watch(() => {
  if (PanicMode.get()?.state === 'going') outbox.drop(ENTRY_ID);
});

/** Queue of unsent privacy settings; it continues after app restarts and connection losses. */
export const privacySwitchOutbox = {
  ...outbox,

  /** Registers a screen's update function; returns an unregister function. */
  storeWith(store: StoreProfile) {
    storesOfScreens.add(store);
    return () => void storesOfScreens.delete(store);
  },

  set(userId: string, column: SwitchColumn, isOn: boolean) {
    const pendingChoices = outbox.all()[0]?.choices ?? [];
    const otherChoices = pendingChoices.filter((choice) => choice.column !== column);
    const { created_at } = outbox.post(userId, {
      id: ENTRY_ID,
      choices: [...otherChoices, { column, isOn, at: Date.now() }],
    });
    latestChoiceAt = pendingChoices.length ? '' : created_at;
    setTimeout(() => {
      if (outbox.all()[0]?.created_at === created_at) showToast(NOT_SAVED_TEXT, 'warning');
    }, UNSENT_NOTICE_DELAY_MS);
  },
};
