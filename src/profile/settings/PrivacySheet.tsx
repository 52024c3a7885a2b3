/*
 * Puts the privacy switches and the identity modes into one sheet. It holds no state: both parts
 * read and change their settings through their own hooks, so it needs nothing from the caller but
 * a way to close.
 */
import { StyleSheet, View } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { SPACING } from '../../theme';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { PrivacyModes } from './PrivacyModes';
import { PrivacySwitches } from './PrivacySwitches';

/** The privacy settings alone, for screens that say who sees the user. */
export default function PrivacySheet({ onClose }: ScreenProps<'privacy'>) {
  return (
    <Sheet title="Who sees you" onClose={onClose}>
      <View>
        <PrivacySwitches />
      </View>
      <View style={styles.modes}>
        <Text variant="over">Identity mode</Text>
        <PrivacyModes />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  modes: { gap: SPACING.md, paddingTop: SPACING.sm },
});
