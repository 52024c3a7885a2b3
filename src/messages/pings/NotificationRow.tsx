import { StyleSheet } from 'react-native';
import { timeAgo } from '../../core/time/ago';
import type { Notice } from '../../data/notifications/notificationManager';
import { GUTTER } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { pictureOf, titleOf } from './notice';
import { styleOf } from './noticeTypes';

interface Props {
  notice: Notice;
  now: Date;
  onPress: (notice: Notice) => void;
}

export function NotificationRow({ notice, now, onPress }: Props) {
  const { icon, color, hint, lines = 2 } = styleOf(notice.type);
  const { body, read, created_at } = notice;
  const title = titleOf(notice);
  const age = timeAgo(created_at, now.getTime());
  return (
    <PersonRow
      avatar={{ url: pictureOf(notice), size: 46, sign: { icon, color }, style: styles.face }}
      title={title}
      titleLines={2}
      caption={body}
      captionLines={lines}
      note={hint ? `${age} · tap to view` : age}
      unread={!read}
      lit
      onPress={() => onPress(notice)}
      accessibilityLabel={[title, body, age, !read && 'unread'].filter(Boolean).join(', ')}
      inset={GUTTER}
    />
  );
}

const styles = StyleSheet.create({
  // Beside the first lines, however many follow.
  face: { alignSelf: 'flex-start' },
});
