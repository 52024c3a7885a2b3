import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Text } from '../Text';

/** The empty state of a list: an emoji above a line of text. */
export const EmptyListMessage = ({ emoji, message }: { emoji: string; message: string }) => (
  <View style={styles.empty}>
    <Text aria-hidden style={styles.sign}>
      {emoji}
    </Text>
    <Text variant="cardBody" color="muted" center>
      {message}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  empty: { alignItems: 'center', gap: SPACING.sm, paddingVertical: SPACING.xl },
  sign: { fontSize: 34, lineHeight: 42 },
});
