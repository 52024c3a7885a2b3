import { StyleSheet, View } from 'react-native';
import { Badge } from '../ui/Badge';
import { Icon } from '../ui/Icon';
import type { Tab } from './tabs';

/** Unread counts for the tabs that show a badge. */
export interface UnreadCounts {
  unreadCount?: number;
  unreadDMCount?: number;
}

const unreadCountOf = ({ key }: Tab, { unreadCount = 0, unreadDMCount = 0 }: UnreadCounts) =>
  key === 'notifications' ? unreadCount : key === 'chats' ? unreadDMCount : 0;

/** Returns the tab's name with its unread count, for screen readers. */
export function tabAccessibilityLabel(tab: Tab, unread: UnreadCounts) {
  const count = unreadCountOf(tab, unread);
  const noun = tab.key === 'chats' ? 'message' : 'notification';
  return count ? `${tab.label}, ${count} unread ${noun}${count === 1 ? '' : 's'}` : tab.label;
}

export function TabIcon({
  tab,
  size,
  color,
  unread,
}: {
  tab: Tab;
  size: number;
  color: string;
  unread: UnreadCounts;
}) {
  const count = unreadCountOf(tab, unread);
  return (
    <View>
      <Icon name={tab.icon} size={size} color={color} />
      {count > 0 && <Badge count={count > 9 ? '9+' : count} style={styles.badge} />}
    </View>
  );
}

const styles = StyleSheet.create({ badge: { position: 'absolute', top: -8, left: 12 } });
