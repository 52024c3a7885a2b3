import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING } from '../theme';
import { Column } from './Column';
import { IconButton } from './IconButton';
import { Text } from './Text';

interface SheetTitleBarProps {
  title: string;
  caption?: string;
  onClose: () => void;
}

/**
 * The title bar of a full-screen sheet that closes instead of going back: the title at the left, a close
 * button at the right.
 */
export const SheetTitleBar = ({ title, caption, onClose }: SheetTitleBarProps) => (
  <Column style={styles.bar}>
    <View style={styles.words}>
      <Text variant="title" numberOfLines={2}>
        {title}
      </Text>
      {!!caption && <Text variant="caption">{caption}</Text>}
    </View>
    <IconButton icon="x" label="Close" onPress={onClose} />
  </Column>
);

const styles = StyleSheet.create({
  bar: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: GUTTER,
    // Long names take two lines.
    paddingVertical: SPACING.sm,
  },
  words: { flex: 1, minWidth: 0 },
});
