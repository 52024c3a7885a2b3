import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const ICON_SIZE = 22;

/** Frame for a list of links with separators. Renders nothing without children. */
export function LinkPanel({ children }: { children: ReactNode }) {
  const colors = useColors();
  const rows = Children.toArray(children);
  if (!rows.length) return null;
  return (
    <View style={[styles.panel, { backgroundColor: colors.fill }]}>
      {rows.map((row, index) => (
        <View key={index}>
          {index > 0 && <View style={[styles.line, { backgroundColor: colors.line }]} />}
          {row}
        </View>
      ))}
    </View>
  );
}

interface Props {
  icon: string;
  title: string;
  description: string;
  /** Icon at the end of the row. */
  endIcon?: string;
  /** For rows that expand a section. */
  expanded?: boolean;
  onPress: () => void;
}

/** Row that links to another part of the app. */
export function LinkRow({ icon, title, description, endIcon = 'chevron-right', expanded, onPress }: Props) {
  return (
    <PressableScale
      accessibilityLabel={`${title}. ${description}`}
      accessibilityState={{ expanded }}
      aria-expanded={expanded}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <Icon name={icon} size={ICON_SIZE} color="primaryInk" />
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{description}</Text>
      </View>
      <Icon name={endIcon} size={18} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  panel: { marginTop: GUTTER, borderRadius: RADIUS.glass },
  line: { height: 1, marginLeft: SPACING.md + ICON_SIZE + ROW_GAP },
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
    paddingVertical: 10,
    borderRadius: RADIUS.glass,
  },
  text: { flex: 1, minWidth: 0 },
});
