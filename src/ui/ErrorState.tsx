// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SPACING, useColors } from '../theme';
import { Button } from './Button';
import { Icon } from './Icon';
import { Text } from './Text';

export type ErrorStateProps = {
  title: string;
  /**
   * The default text replaces only an undefined message, not an empty one.
   */
  message?: string;
  /**
   * Without it there is no button, and `retryLabel` and `retryColor` have no effect.
   */
  onRetry?: () => void;
  retryLabel?: string;
  retryColor?: string;
  /** Content between the message and the button. */
  children?: ReactNode;
  /**
   * Applied after the page style, so a caller can reduce the large padding when the error fills a
   * smaller area.
   */
  style?: StyleProp<ViewStyle>;
};

/** Error message for a whole page. */
export function ErrorState({
  title,
  message = 'Something went wrong here. The rest of the app is still working.',
  onRetry,
  retryLabel = 'Try again',
  retryColor,
  children,
  style,
}: ErrorStateProps) {
  // The disc and its icon use the soft pair of the warning colour, `soft` for the background and
  // `softInk` for the icon, so change them together.
  const colors = useColors();
  // The alert role lets screen readers announce the error when it appears, since it can replace
  // content without any action by the user.
  return (
    <View role="alert" style={[styles.page, style]}>
      <View style={[styles.disc, { backgroundColor: colors.soft(colors.warning) }]}>
        <Icon name="alert-triangle" size={28} color={colors.softInk(colors.warning)} />
      </View>
      <Text variant="heading" center>
        {title}
      </Text>
      <Text variant="cardBody" color="muted" center style={styles.message}>
        {message}
      </Text>
      {children}
      {onRetry && (
        <Button
          label={retryLabel}
          icon="refresh-cw"
          kind="smallOutline"
          color={retryColor}
          onPress={onRetry}
          style={styles.button}
        />
      )}
    </View>
  );
}

/**
 * The disc is a circle, with a radius of 36 for a size of 72. The button's radius of 22 is half
 * its minimum height of 44, which rounds its ends fully.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center', paddingHorizontal: 30, paddingVertical: 48 },
  disc: {
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: SPACING.lg,
  },
  message: { marginTop: SPACING.sm, maxWidth: 320 },
  button: { marginTop: SPACING.lg, minHeight: 44, borderRadius: 22, paddingHorizontal: 18 },
});
