// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

export type InlineErrorProps = {
  /** Message that names the missing content: "Weather unavailable". */
  title: string;
  /**
   * Shown below the title, cut off after two lines and selectable. An empty string counts as none.
   */
  detail?: string;
  /**
   * Without it the row has no Retry button. The row keeps no state of its own, so it stays until
   * the caller stops rendering it.
   */
  onRetry?: () => void;
  /**
   * Applied last, so it can override the row's own spacing and colours.
   */
  style?: StyleProp<ViewStyle>;
};

/** Error message for a section, as a single row. */
export function InlineError({ title, detail, onRetry, style }: InlineErrorProps) {
  const colors = useColors();
  // `Icon` looks its `color` up among the theme's names first and uses any other string, such as
  // this one, as the colour itself.
  const ink = colors.softInk(colors.warning);
  return (
    <View
      role="alert"
      style={[
        styles.row,
        { backgroundColor: alpha(colors.warning, 0.08), borderColor: alpha(colors.warning, 0.2) },
        style,
      ]}
    >
      <Icon name="alert-circle" size={16} color={ink} />
      <View style={styles.text}>
        <Text variant="caption" color="text" style={styles.title}>
          {title}
        </Text>
        {!!detail && (
          <Text variant="small" numberOfLines={2} selectable>
            {detail}
          </Text>
        )}
      </View>
      {onRetry && (
        <PressableScale
          accessibilityLabel="Retry"
          accessibilityHint={title}
          onPress={onRetry}
          hitSlop={5}
          style={[styles.retry, { backgroundColor: alpha(colors.warning, 0.2) }]}
        >
          <Text variant="label" color={ink} style={styles.heavy}>
            Retry
          </Text>
        </PressableScale>
      )}
    </View>
  );
}

/**
 * Retry is 34 high, and its `hitSlop` of 5 above and below makes a touch area of 44. With the
 * row's padding (2 × 8) and border (2 × 1) it fills exactly the minimum height of 52, so a
 * one-line row is equally high without the button. `minWidth: 0` lets long text shrink instead of
 * pushing the button out.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderWidth: 1,
    borderRadius: 14,
    paddingVertical: 8,
    paddingLeft: 14,
    paddingRight: 8,
  },
  text: { flex: 1, minWidth: 0 },
  title: { fontWeight: '600' },
  retry: { minHeight: 34, borderRadius: 17, paddingHorizontal: 13, justifyContent: 'center' },
  heavy: { fontWeight: '800' },
});
