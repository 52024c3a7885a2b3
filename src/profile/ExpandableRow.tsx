/*
 * Shows a settings row that opens its content below itself when pressed and closes it when pressed
 * again. The open state lives in the row, so several rows can be open at once and a parent can't
 * close one directly. Content that should close the row, for instance after saving, is passed as a
 * function and calls the callback it receives.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface ExpandableRowProps {
  icon: string;
  /**
   * Also read out as the label, followed by the value if there is one: "Name, Ana" or just "Name".
   */
  title: string;
  /** Current value, or who can see it. */
  value?: string;
  /**
   * Drawn before the value, and also when there is no value.
   */
  valueIcon?: string;
  /**
   * Draws the line above the words and the chevron but not above the icon, which stands outside
   * that view.
   */
  hasSeparator?: boolean;
  /** The function receives a callback that closes the row after saving. */
  children: ReactNode | ((close: () => void) => ReactNode);
}

export function ExpandableRow({ icon, title, value, valueIcon, hasSeparator, children }: ExpandableRowProps) {
  const colors = useColors();
  // The content is mounted only while this is true, so local state inside it, such as unsaved
  // input, is lost on closing unless it is kept further up.
  const [open, setOpen] = useState(false);
  return (
    <View>
      <PressableScale
        accessibilityRole="button"
        accessibilityLabel={[title, value].filter(Boolean).join(', ')}
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        scaleTo={0.98}
        style={styles.row}
      >
        <Icon name={icon} size={18} color="muted" style={styles.icon} />
        <View style={[styles.content, hasSeparator && { borderTopWidth: 1, borderTopColor: colors.line }]}>
          <View style={styles.words}>
            <Text variant="row" style={styles.title}>
              {title}
            </Text>
            <View style={styles.value}>
              {valueIcon && <Icon name={valueIcon} size={14} color="muted" />}
              {!!value && (
                <Text variant="cardBody" color="muted" numberOfLines={1} style={styles.shrink}>
                  {value}
                </Text>
              )}
            </View>
          </View>
          <Icon name={open ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />
        </View>
      </PressableScale>
      {open && (
        <View style={styles.inside}>
          {typeof children === 'function' ? children(() => setOpen(false)) : children}
        </View>
      )}
    </View>
  );
}

/**
 * `minWidth: 0` and `flexShrink` let a long value shrink to one cut-off line instead of pushing
 * the chevron out of the row.
 */
const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'stretch', borderRadius: 8 },
  icon: { alignSelf: 'center', marginRight: ROW_GAP },
  content: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: 8,
  },
  title: { fontWeight: '600' },
  // The value wraps below the title if it doesn't fit beside it.
  words: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: ROW_GAP,
  },
  value: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrink: { flexShrink: 1 },
  inside: { gap: ROW_GAP, paddingTop: SPACING.xs, paddingBottom: SPACING.md },
});
