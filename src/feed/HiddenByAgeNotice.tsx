import { StyleSheet, View } from 'react-native';
import { openScreen, openSignIn } from '../shell/screens';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

interface HiddenByAgeNoticeProps {
  count?: number;
  /**
   * Text about hidden events nearby. Set if the row is shown after the first card instead of at the end of
   * the list.
   */
  soon?: string | null;
  isSignedOut: boolean;
}

const ADULT_AGE = 18;
const BIRTHDAY_REASON = 'To see events with an age limit.';

/** Asks for the birthday during sign-up, because accounts without a birthday don't see these events. */
const openAgeSignIn = () => openSignIn(BIRTHDAY_REASON, ADULT_AGE);

/** Tells the user how many events are hidden because their age is unknown, and how to see them. */
export default function HiddenByAgeNotice({ count, soon: nearbyText, isSignedOut }: HiddenByAgeNoticeProps) {
  const colors = useColors();
  const events = count === 1 ? '1 event with an age limit is' : `${count} events with an age limit are`;
  return (
    <View style={[styles.row, { backgroundColor: colors.fill }]}>
      <Icon name="eye-off" size={18} color="muted" />
      <Text variant={nearbyText ? 'label' : 'caption'} style={styles.text}>
        {nearbyText ??
          `${events} hidden: ${isSignedOut ? 'we don’t know your age.' : 'your profile has no birthday.'}`}
      </Text>
      <Button
        kind="smallOutline"
        label={nearbyText ? 'Show' : isSignedOut ? 'Sign in' : 'Add birthday'}
        onPress={() =>
          isSignedOut ? void openAgeSignIn() : openScreen('birthday', { reason: BIRTHDAY_REASON })
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
    paddingHorizontal: 14,
    borderRadius: RADIUS.input,
  },
  text: { flex: 1, letterSpacing: 0 },
});
