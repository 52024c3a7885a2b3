/*
 * Draws one alert as a coloured strip that can be expanded or closed. Expanding is local to this
 * banner, while closing writes the alert's id to the shared store, so whatever reads the alert
 * through `useSafetyAlert` loses it too.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { on, RADIUS, SIGNAL_COLORS, SPACING } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { dismissSafetyAlert, type SafetyAlert } from './safetyAlert';

/** Shows a severe neighbourhood alert in one line. A tap expands it. */
export function SafetyAlertBanner({ alert }: { alert: SafetyAlert }) {
  // `NewSafetyAlert` keys the banner by alert id, so the next alert starts collapsed instead of
  // inheriting this state.
  const [isOpen, setOpen] = useState(false);
  // Every severity other than 'panic' gets the warning look, so a 'critical' alert does too.
  const isPanic = alert.severity === 'panic';
  const background = isPanic ? SIGNAL_COLORS.dangerSolid : SIGNAL_COLORS.warning;
  // Derived from the background, so text and close icon change along with it.
  const ink = on(background);
  // Users without an area see alerts from the whole country, so include the suburb.
  const more = [alert.suburb, alert.description].filter(Boolean).join(' · ');
  return (
    <View role="alert" style={[styles.strip, { backgroundColor: background }]}>
      <PressableScale
        accessibilityState={{ expanded: isOpen }}
        scaleTo={1}
        onPress={() => setOpen(!isOpen)}
        style={styles.words}
      >
        <Text aria-hidden>{isPanic ? '🚨' : '⚠️'}</Text>
        <Text variant="caption" color={ink} numberOfLines={isOpen ? undefined : 1} style={styles.text}>
          <Text variant="row" color={ink}>
            {alert.title}
          </Text>
          {!!more && `  ${more}`}
        </Text>
      </PressableScale>
      <IconButton
        icon="x"
        label="Close alert"
        kind="plain"
        color={ink}
        onPress={() => dismissSafetyAlert(alert.id)}
      />
    </View>
  );
}

/**
 * Aligning to the top keeps the close button beside the first line when the expanded text grows.
 */
const styles = StyleSheet.create({
  strip: { minHeight: 44, flexDirection: 'row', alignItems: 'flex-start', borderRadius: RADIUS.input },
  words: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingLeft: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  text: { flex: 1 },
});
