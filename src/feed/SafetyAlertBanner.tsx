/*
 * Draws one alert as a coloured strip with a title, an optional description and a close button. It
 * doesn't hide itself: onClose tells the caller, who decides whether it is still rendered.
 */
import { StyleSheet, View } from 'react-native';
import { on, SIGNAL, Z_INDEX } from '../theme';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import type { SafetyAlert } from './useSafetyAlert';

/** A grave alert of the neighbourhood, above everything on the feed. */
export function SafetyAlertBanner({ alert, onClose }: { alert: SafetyAlert; onClose: () => void }) {
  // Only 'panic' gets the danger colour and siren; any other severity is shown as a warning.
  const isPanic = alert.severity === 'panic';
  // Texts and the close icon derive their colour from this one through on(), so they follow when
  // it changes.
  const ground = isPanic ? SIGNAL.dangerSolid : SIGNAL.warning;
  return (
    <View role="alert" style={[styles.strip, { backgroundColor: ground }]}>
      <Text aria-hidden>{isPanic ? '🚨' : '⚠️'}</Text>
      <View style={styles.words}>
        <Text variant="row" color={on(ground)} numberOfLines={1}>
          {alert.title}
        </Text>
        {!!alert.description && (
          <Text variant="caption" color={on(ground)} numberOfLines={1}>
            {alert.description}
          </Text>
        )}
      </View>
      <IconButton icon="x" label="Close alert" kind="plain" color={on(ground)} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingLeft: 16,
    paddingRight: 4,
    zIndex: Z_INDEX.sticky,
  },
  words: { flex: 1, minWidth: 0 },
});
