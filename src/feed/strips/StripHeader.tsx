import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface StripHeaderProps {
  icon?: string;
  title: string;
  caption?: string;
  /** Number of unread items. */
  unread?: number;
}

export function StripHeader({ icon, title, caption, unread = 0 }: StripHeaderProps) {
  return (
    <View style={styles.head}>
      <View style={styles.line}>
        {icon && <Icon name={icon} size={18} color="primaryInk" />}
        <Text variant="heading" numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        {unread > 0 && (
          <View role="img" aria-label={`${unread} new`}>
            <Badge count={unread > 9 ? '9+' : unread} />
          </View>
        )}
      </View>
      {!!caption && <Text variant="caption">{caption}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: 2 },
  line: { minHeight: 24, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flexShrink: 1 },
});
