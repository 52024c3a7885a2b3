/*
 * Fills an empty page or list with a centred icon and title, plus a message and a button if they
 * are given.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, SPACING, useColors } from '../theme';
import { Button, type ButtonProps } from './Button';
import { Icon } from './Icon';
import { Text } from './Text';

export type EmptyStateProps = {
  icon: string;
  material?: boolean;
  title: string;
  message?: string;
  /**
   * The button's style is left out of the accepted props because this component sets the spacing
   * above it.
   */
  action?: Pick<ButtonProps, 'label' | 'onPress' | 'kind' | 'icon'>;
  style?: StyleProp<ViewStyle>;
};

export function EmptyState({ icon, material, title, message, action, style }: EmptyStateProps) {
  const colors = useColors();
  // The message and the button carry their own top margins, so leaving either out, or passing an
  // empty message, leaves no gap.
  return (
    <View style={[styles.page, style]}>
      <View style={[styles.halo, { backgroundColor: alpha(colors.primary, 0.08) }]}>
        <View style={[styles.disc, { backgroundColor: colors.tint }]}>
          <Icon name={icon} material={material} size={34} color="primaryInk" />
        </View>
      </View>
      <Text variant="cardTitle" center>
        {title}
      </Text>
      {!!message && (
        <Text color="muted" center style={styles.message}>
          {message}
        </Text>
      )}
      {action && <Button {...action} style={styles.button} />}
    </View>
  );
}

/**
 * Each radius is half its size, which makes both shapes circles. The sizes depend on each other:
 * (116 - 88) / 2 gives the 14 of halo around the disc, and 14 + 18 gives the 32 down to the title.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center', paddingHorizontal: SPACING.xl, paddingVertical: 48 },
  // The halo extends 14 beyond the disc, and the title is 32 below the disc.
  halo: {
    width: 116,
    height: 116,
    borderRadius: 58,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 18,
  },
  disc: { width: 88, height: 88, borderRadius: 44, alignItems: 'center', justifyContent: 'center' },
  message: { marginTop: SPACING.sm, maxWidth: 340 },
  button: { marginTop: SPACING.lg },
});
