import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { showToast } from '../../core/toast';
import { refetchEventListeners } from '../../data/events/eventBroadcasts';
import { Moments } from '../../data/events/night/moments';
import { hasRow } from '../../data/kit/hasRow';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';

interface NewMoment {
  event_id: string;
  caption: string | null;
}

/** Outbox for moments. Uploads continue after the form is closed and when the connection returns. */
export const momentOutbox = createOutbox<NewMoment, true>({
  name: 'moment',
  media: () => 'moment',
  async deliver({ id, userId, event_id, caption, url, file }) {
    // Wait until the server has confirmed the switch to ghost mode: sending this first would reveal the
    // user's name and location.
    if (await pendingPrivacyChange.isPending(userId)) throw new Error(NO_CONNECTION);
    const media_type = file?.type === 'video' ? 'video' : 'image';
    const { isStored, reason } = await Moments.post({ id, event_id, caption, media_url: url!, media_type });
    if (!isStored) throw new Error(reason ?? 'Try again');
    return true;
  },
  async find({ id }) {
    const isStored = await hasRow('newMoments.find', 'event_moments', { id });
    return isStored === false ? null : isStored;
  },
  // The form restores the picture and caption for another attempt.
  onRefused: ({ reason }) =>
    showToast(
      `Failed: ${reason?.replace(/\.$/, '') || 'Try again'}. Your moment waits in its form.`,
      'error',
    ),
});
momentOutbox.onStored((_, { event_id }) => {
  showToast('Moment posted!', 'success');
  refetchEventListeners(event_id, 'moments');
});
