/*
 * Frames a group of settings in a card and puts a heading with an optional icon disc on top. What
 * the settings do is left to the children, which are rendered unchanged below the heading.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GUTTER, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

interface SettingsPanelProps {
  icon?: string;
  /**
   * An empty string counts as no title: the heading is left out, and so is the icon.
   */
  title?: string;
  /** The last child is a row with its own padding. */
  rows?: boolean;
  children: ReactNode;
  /**
   * Stands last in the style list, so a caller's values win over the card's.
   */
  style?: StyleProp<ViewStyle>;
}

export function SettingsPanel({ icon, title, rows, children, style }: SettingsPanelProps) {
  const colors = useColors();
  return (
    <View
      style={[
        styles.panel,
        rows && (title ? styles.rows : styles.rowsAlone),
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
        style,
      ]}
    >
      {!!title && (
        <View style={styles.title}>
          {icon && (
            <View style={[styles.disc, { backgroundColor: colors.tint }]}>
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
 * `rows` and `rowsAlone` replace part of the `GUTTER` padding, so that a row's own padding doesn't
 * add to it. Without a title the first child touches the top edge too, so both ends shrink to 6.
 */
const styles = StyleSheet.create({
  panel: { padding: GUTTER, gap: 8, borderRadius: 22, borderWidth: 1 },
  rows: { paddingBottom: 6 },
  rowsAlone: { paddingVertical: 6 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
});
