import { StyleSheet } from 'react-native';
import { timeAgo } from '../../core/time/ago';
import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import { GUTTER } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { actorPictureOf, notificationTitleOf } from './notification';
import { notificationStyleOf } from './notificationTypes';

interface Props {
  notice: NotificationWithActor;
  now: Date;
  onPress: (notice: NotificationWithActor) => void;
}

export function NotificationRow({ notice, now, onPress }: Props) {
  const { icon, color, hasChevron, maxLines = 2 } = notificationStyleOf(notice.type);
  const { body, read, created_at } = notice;
  const title = notificationTitleOf(notice);
  const age = timeAgo(created_at, now.getTime());
  return (
    <PersonRow
      avatar={{ url: actorPictureOf(notice), size: 46, badge: { icon, color }, style: styles.face }}
      title={title}
      titleLines={2}
      caption={body}
      captionLines={maxLines}
      note={hasChevron ? `${age} · tap to view` : age}
      unread={!read}
      lit
      onPress={() => onPress(notice)}
      accessibilityLabel={[title, body, age, !read && 'unread'].filter(Boolean).join(', ')}
      inset={GUTTER}
    />
  );
}

const styles = StyleSheet.create({
  // Aligned with the first line of long texts.
  face: { alignSelf: 'flex-start' },
});
