/*
 * Shows a check-in verdict as a single row of icon, message and, if the verdict names a guest,
 * their avatar. It keeps no state, and its colors and icon derive from the same verdict, so they
 * change together.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Text } from '../../ui/Text';
import { VerdictIcon, verdictColorsOf } from './VerdictIcon';
import type { CheckInVerdict } from './verdict';

/** Compact result between the field and the list, so that the next name can be typed at once. */
export function ResultBanner({ result }: { result: CheckInVerdict }) {
  // The solid color isn't needed here, because VerdictIcon looks up its own fill.
  const { border, background } = verdictColorsOf(result);
  return (
    <View role="alert" style={[styles.line, { backgroundColor: background, borderColor: border }]}>
      <VerdictIcon verdict={result} size={52} />
      <Text variant="heading" style={styles.words}>
        {result.msg}
      </Text>
      {!!result.username && <Avatar name={result.username} url={result.avatar} size={52} />}
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    minHeight: 80,
    padding: SPACING.md,
    borderWidth: 1.5,
    borderRadius: RADIUS.glass,
  },
  words: { flex: 1, minWidth: 0 },
});
