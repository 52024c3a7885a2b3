/*
 * Draws a bordered card with an optional heading above its children. It holds no state; the props
 * only choose the heading and the padding, and the theme supplies the colors.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GUTTER, useRoles } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

interface PanelProps {
  /**
   * Appears only together with a title, because it is part of the heading.
   */
  icon?: string;
  title?: string;
  /** Ends with a row, which brings air of its own. */
  rows?: boolean;
  children: ReactNode;
  /**
   * Applied last, so it can override the card's own padding and colors.
   */
  style?: StyleProp<ViewStyle>;
}

/** A card of settings that belong together. */
export function Panel({ icon, title, rows, children, style }: PanelProps) {
  const roles = useRoles();
  return (
    <View
      style={[
        styles.panel,
        rows && (title ? styles.rows : styles.rowsAlone),
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
        style,
      ]}
    >
      {!!title && (
        <View style={styles.title}>
          {icon && (
            <View style={[styles.disc, { backgroundColor: roles.tint }]}>
              <Icon name={icon} size={16} color="primaryInk" />
            </View>
          )}
          <Text variant="heading">{title}</Text>
        </View>
      )}
      {children}
    </View>
  );
}

/**
 * With `rows`, a titled card keeps `GUTTER` at the top and gets 6 at the bottom; an untitled one
 * gets 6 at both ends.
 */
const styles = StyleSheet.create({
  panel: { padding: GUTTER, gap: 8, borderRadius: 22, borderWidth: 1 },
  rows: { paddingBottom: 6 },
  rowsAlone: { paddingVertical: 6 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
});
