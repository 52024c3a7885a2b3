import { StyleSheet, View } from 'react-native';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { openScreen } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

/** Says who sees the user's RSVP, and opens the privacy switches. */
export function RsvpVisibility() {
  const { profile } = useAuth();
  const isHidden = useIsHidden();
  if (!profile) return null;
  const text =
    isHidden || !profile.share_events
      ? "Nobody sees that you're going, except the host's team"
      : `${profile.is_discoverable ? 'Members see' : 'Only friends see'} that you're going`;
  return (
    <View style={styles.row}>
      <Text variant="caption" style={styles.text}>
        {text}
      </Text>
      <Button
        kind="ghost"
        label="Change"
        accessibilityLabel="Change who sees you"
        onPress={() => openScreen('privacy', {})}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1 },
});
