import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { descriptionProps } from '../ui/descriptionProps';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface CollapsibleRowProps {
  title: string;
  icon: string;
  /** Current selection, or a description of the content. */
  caption: string;
  /** Shows a check mark if a pasted text filled these fields. */
  valid?: boolean;
  children: ReactNode;
}

/** Collapses optional fields into one row. */
export function CollapsibleRow({ title, icon, caption, valid, children }: CollapsibleRowProps) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={[styles.box, { backgroundColor: colors.fill, borderColor: colors.line }]}>
      <PressableScale
        accessibilityLabel={title}
        {...descriptionProps(caption)}
        accessibilityState={{ expanded: isOpen }}
        scaleTo={0.98}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <Icon name={icon} size={18} color="muted" />
        <View style={styles.text}>
          <View style={styles.title}>
            <Text variant="row" style={styles.words}>
              {title}
            </Text>
            {valid && <Icon name="check-circle" size={14} color={colors.ink(colors.success)} />}
          </View>
          <Text variant="caption" numberOfLines={1}>
            {caption}
          </Text>
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {isOpen && <View style={styles.panel}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: RADIUS.input, borderWidth: 1 },
  head: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  text: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  words: { flexShrink: 1 },
  panel: { gap: SPACING.md, padding: SPACING.md, paddingTop: SPACING.xs },
});
