import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';

/** Notice above a form that has restored an unsaved draft; the restored changes may be off screen. */
export function RestoredDraftNotice({ onDiscard }: { onDiscard: () => void }) {
  const colors = useColors();
  return (
    <View role="status" style={[styles.box, { backgroundColor: colors.fill }]}>
      <Text variant="caption" style={styles.text}>
        Your changes from last time are still here.
      </Text>
      <Button kind="ghost" label="Discard" onPress={onDiscard} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { flexDirection: 'row', alignItems: 'center', borderRadius: 14, paddingHorizontal: SPACING.md },
  text: { flex: 1 },
});
