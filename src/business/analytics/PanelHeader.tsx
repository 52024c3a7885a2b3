import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface PanelHeaderProps {
  icon: string;
  color: string;
  badge: string;
  title: string;
  text: string;
}

export function PanelHeader({ icon, color, badge, title, text }: PanelHeaderProps) {
  const colors = useColors();
  const ink = colors.ink(color);
  return (
    <View style={styles.head}>
      <View style={styles.badge}>
        <Icon name={icon} size={14} color={ink} />
        <Text variant="over" color={ink}>
          {badge}
        </Text>
      </View>
      <Text variant="heading">{title}</Text>
      <Text variant="caption">{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: SPACING.xs },
  badge: { flexDirection: 'row', alignItems: 'center', gap: 6 },
});
