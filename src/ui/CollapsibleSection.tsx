/*
 * Shows a header that toggles the content below it on each press. The open state lives here and
 * starts from a prop, so the parent neither controls it nor hears about changes. Collapsing
 * unmounts the children, which drops any state they hold.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

interface CollapsibleSectionProps {
  title: string;
  icon?: string;
  /** Shown at the right while the section is collapsed. */
  value?: string;
  /**
   * Read only on the first render. Changing it later does not open or close a mounted section.
   */
  defaultOpen?: boolean;
  /** Mounted each time the section is expanded. */
  children: ReactNode;
}

/** A page section that collapses to its header. */
export function CollapsibleSection({
  title,
  icon = 'star',
  value,
  defaultOpen = true,
  children,
}: CollapsibleSectionProps) {
  const colors = useColors();
  const [open, setOpen] = useState(defaultOpen);
  // The label names what a press will do, so it says "Collapse" while the section is open. An
  // empty `value` renders nothing because `!!` turns it into false.
  return (
    <View>
      <PressableScale
        accessibilityRole="button"
        accessibilityLabel={`${open ? 'Collapse' : 'Expand'} ${title}`}
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        scaleTo={0.98}
        style={[styles.header, { borderBottomColor: colors.line }, open && styles.headerOpen]}
      >
        <Icon name={icon} size={18} color="muted" />
        <Text variant="row" accessibilityRole="header" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {!!value && !open && <Text variant="caption">{value}</Text>}
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {open && <View style={styles.inside}>{children}</View>}
    </View>
  );
}

/**
 * `headerOpen` follows `header` in the style array, so its zero width removes the line while the
 * content is visible.
 */
const styles = StyleSheet.create({
  header: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderBottomWidth: 1,
  },
  headerOpen: { borderBottomWidth: 0 },
  title: { flex: 1, minWidth: 0 },
  inside: { gap: ROW_GAP, paddingBottom: SPACING.lg },
});
