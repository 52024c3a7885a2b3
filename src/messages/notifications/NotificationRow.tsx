import { StyleSheet } from 'react-native';
import { timeAgo } from '../../core/time/ago';
import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import { GUTTER } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { actorPictureOf, notificationTitleOf } from './notification';
import { notificationStyleOf } from './notificationStyles';

interface Props {
  notification: NotificationWithActor;
  now: Date;
  onPress: (notification: NotificationWithActor) => void;
}

export function NotificationRow({ notification, now, onPress }: Props) {
  const { icon, color, hasChevron, maxLines = 2 } = notificationStyleOf(notification.type);
  const { body, read, created_at } = notification;
  const title = notificationTitleOf(notification);
  const age = timeAgo(created_at, now.getTime());
  return (
    <PersonRow
      avatar={{ url: actorPictureOf(notification), size: 46, badge: { icon, color }, style: styles.face }}
      title={title}
      titleLines={2}
      caption={body}
      captionLines={maxLines}
      note={hasChevron ? `${age} · tap to view` : age}
      unread={!read}
      isHighlighted
      onPress={() => onPress(notification)}
      accessibilityLabel={[title, body, age, !read && 'unread'].filter(Boolean).join(', ')}
      inset={GUTTER}
    />
  );
}

const styles = StyleSheet.create({
  // Aligned with the first line of long texts.
  face: { alignSelf: 'flex-start' },
});
