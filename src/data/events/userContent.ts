import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { hasRow } from '../kit/hasRow';
import { removeRow } from '../kit/removeRow';

const USER_CONTENT_TABLES = {
  echo: 'echoes',
  request: 'pulse_requests',
  photo: 'event_gallery',
  moment: 'event_moments',
  story: 'stories',
  comment: 'reel_comments',
} as const;

/** Content types that users can write, named as in reports. */
export type UserContentType = keyof typeof USER_CONTENT_TABLES;

/** Further content types for `removeAll`. Their single items are removed by other modules. */
const TEAM_MODERATED_TABLES = {
  line: 'event_chat_messages',
  song: 'event_playlist_tracks',
  poll: 'event_polls',
} as const;
export type ModeratedContentType = UserContentType | keyof typeof TEAM_MODERATED_TABLES;

export const UserContent = {
  /**
   * Deletes a user's content. Allowed for its author, the event's team and the reel's author. Returns false
   * if the content still exists.
   */
  remove: (kind: UserContentType, id: string) =>
    removeRow(`Written.remove:${kind}`, USER_CONTENT_TABLES[kind], { id }),

  /**
   * Deletes this content with its author's other posts at the event, and blocks new ones for a day. Allowed
   * for the event's team.
   */
  async removeAll(kind: ModeratedContentType, id: string) {
    const label = `Written.removeAll:${kind}`;
    const isDone = await callWrite(
      label,
      () => backendClient.rpc('take_down_all', { p_kind: kind, p_id: id }),
      { attempts: 1 },
    );
    if (isDone) return true;
    // The write may have succeeded with its response lost.
    const isThere = hasRow(label, { ...USER_CONTENT_TABLES, ...TEAM_MODERATED_TABLES }[kind], {
      id,
      ...(kind === 'line' && { deleted: false }),
    });
    return (await isThere) === false;
  },
};
