import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { Comments, type CommentsProps } from './Comments';

/** Rises over the lower part of the reel, which goes on. */
export default function CommentsSheet({ onClose, ...given }: CommentsProps & { onClose: () => void }) {
  return (
    <Sheet title="Comments" maxHeight={0.62} scroll={false} padded={false} onClose={onClose}>
      <Comments {...given} />
    </Sheet>
  );
}

/** The same beside the reel, in wide windows. */
export function CommentsPanel({ onClose, ...given }: CommentsProps & { onClose: () => void }) {
  const roles = useRoles();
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
