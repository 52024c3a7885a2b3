import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { useBackClose } from '../../ui/overlay/backStack';
import { Text } from '../../ui/Text';
import { ReelCommentList, type ReelCommentsProps } from './ReelCommentList';

/** Comments beside the reel, in wide windows. */
export default function CommentsPanel({
  onClose,
  ...commentsProps
}: ReelCommentsProps & { onClose: () => void }) {
  const colors = useColors();
  useBackClose(true, onClose);
  return (
    <View
      role="complementary"
      aria-label="Comments"
      style={[styles.panel, { backgroundColor: colors.surface, borderLeftColor: colors.edge }]}
    >
      <View style={[styles.head, { borderBottomColor: colors.line }]}>
        <Text variant="sheetTitle" style={styles.title}>
          Comments
        </Text>
        <IconButton kind="plain" icon="x" label="Close" onPress={onClose} />
      </View>
      <ReelCommentList key={commentsProps.reel.id} {...commentsProps} />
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
