import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const ICON = 22;

/** Rows that lead on, in one frame with lines between them; nothing without rows. */
export function PointerPanel({ children }: { children: ReactNode }) {
  const roles = useRoles();
  const rows = Children.toArray(children);
  if (!rows.length) return null;
  return (
    <View style={[styles.panel, { backgroundColor: roles.fill }]}>
      {rows.map((row, index) => (
        <View key={index}>
          {index > 0 && <View style={[styles.line, { backgroundColor: roles.line }]} />}
          {row}
        </View>
      ))}
    </View>
  );
}

interface Props {
  icon: string;
  title: string;
  line: string;
  /** What a press leads to, at the row's end. */
  end?: string;
  /** For a row that unfolds something. */
  expanded?: boolean;
  onPress: () => void;
}

/** A row of a panel that leads to another part of the app. */
export function Pointer({ icon, title, line, end = 'chevron-right', expanded, onPress }: Props) {
  return (
    <PressableScale
      accessibilityLabel={`${title}. ${line}`}
      accessibilityState={{ expanded }}
      aria-expanded={expanded}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <Icon name={icon} size={ICON} color="primaryInk" />
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{line}</Text>
      </View>
      <Icon name={end} size={18} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  panel: { marginTop: GUTTER, borderRadius: RADIUS.glass },
  line: { height: 1, marginLeft: SPACING.md + ICON + ROW_GAP },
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
