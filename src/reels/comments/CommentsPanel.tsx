import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { useBackClose } from '../../ui/overlay/backStack';
import { Text } from '../../ui/Text';
import { Comments, type CommentsProps } from './Comments';

/** Beside the reel, in wide windows. */
export default function CommentsPanel({ onClose, ...given }: CommentsProps & { onClose: () => void }) {
  const roles = useRoles();
  useBackClose(true, onClose);
  return (
    <View
      role="complementary"
      aria-label="Comments"
      style={[styles.panel, { backgroundColor: roles.surface, borderLeftColor: roles.edge }]}
    >
      <View style={[styles.head, { borderBottomColor: roles.line }]}>
        <Text variant="sheetTitle" style={styles.title}>
          Comments
        </Text>
        <IconButton kind="plain" icon="x" label="Close" onPress={onClose} />
      </View>
      <Comments key={given.reel.id} {...given} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { width: 372, borderLeftWidth: 1 },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.sm,
    minHeight: 64,
    borderBottomWidth: 1,
  },
  title: { flex: 1 },
});
