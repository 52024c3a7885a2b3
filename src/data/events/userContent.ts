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

/** What people write at an event, under a reel or in a story, as complaints call it. */
export type UserContentType = keyof typeof USER_CONTENT_TABLES;

/** What the event's team takes down from somewhere else. */
const TEAM_MODERATED_TABLES = {
  line: 'event_chat_messages',
  song: 'event_playlist_tracks',
  poll: 'event_polls',
} as const;
export type ModeratedContentType = UserContentType | keyof typeof TEAM_MODERATED_TABLES;

export const UserContent = {
  /** For its author, the event's team and the reel's author; false when it is still there. */
  remove: (kind: UserContentType, id: string) =>
    removeRow(`Written.remove:${kind}`, USER_CONTENT_TABLES[kind], { id }),

  /** For the event's team: everything that the author of this wrote there. */
  async removeAll(kind: ModeratedContentType, id: string) {
    const label = `Written.removeAll:${kind}`;
    const isDone = await callWrite(label, () =>
      backendClient.rpc('take_down_all', { p_kind: kind, p_id: id }),
    );
    if (isDone) return true;
    // It may be gone, and only the backend's word of it got lost.
    const isThere = hasRow(label, { ...USER_CONTENT_TABLES, ...TEAM_MODERATED_TABLES }[kind], {
      id,
      ...(kind === 'line' && { deleted: false }),
    });
    return (await isThere) === false;
  },
};
