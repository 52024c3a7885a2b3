import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

export function LockScreen({
  label,
  busy,
  onUnlock,
}: {
  /** Name of this device's biometric method. */
  label: string;
  busy: boolean;
  onUnlock: () => void;
}) {
  const colors = useColors();
  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name="lock" size={34} color="primaryInk" />
      </View>
      <Text variant="title" center>
        Dav Orozo is locked
      </Text>
      <Text center color="muted">
        Unlock with {label} to continue.
      </Text>
      <Button
        label={busy ? 'Verifying…' : 'Unlock'}
        icon="unlock"
        disabled={busy}
        onPress={onUnlock}
        style={styles.button}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: SPACING.xl, gap: SPACING.sm },
  disc: {
    width: 88,
    height: 88,
    borderRadius: 44,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: SPACING.lg,
  },
  button: { minWidth: 200, marginTop: SPACING.lg },
});
