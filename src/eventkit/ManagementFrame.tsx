import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../theme';
import { type ChipOption, ChipRow } from '../ui/ChipRow';
import { Text } from '../ui/Text';
import { useWindow } from '../ui/useWindow';

interface ManagementFrameProps<K extends string> {
  /** Emoji of the event type. */
  emoji: string;
  title: string;
  /** Name of the panel, shown above the title. */
  overline: string;
  end?: ReactNode;
  /** Accessibility label of the tabs. */
  label: string;
  tabs: readonly ChipOption<K>[];
  selectedTab: K | null;
  onChoose: (key: K) => void;
  children: ReactNode;
}

/**
 * Minimum height of the panel as a share of the window, so that the tabs don't jump when a shorter tab opens.
 */
const MIN_HEIGHT_SHARE = 0.6;

/** Shows the header and tabs of an event's management panel. */
export function ManagementFrame<K extends string>({
  emoji,
  title,
  overline,
  end,
  label,
  tabs,
  selectedTab,
  onChoose,
  children,
}: ManagementFrameProps<K>) {
  const { height, hasSheetCards: hasMouse } = useWindow();
  return (
    <View style={[styles.panel, { minHeight: height * MIN_HEIGHT_SHARE }]}>
      <View style={styles.head}>
        <Text aria-hidden style={styles.sign}>
          {emoji}
        </Text>
        <View style={styles.title}>
          <Text variant="over" color="primaryInk">
            {overline}
          </Text>
          <Text variant="heading">{title}</Text>
        </View>
        {end}
      </View>
      <ChipRow
        view
        label={label}
        // Mouse users can't swipe, so show smaller tabs that wrap.
        small={hasMouse}
        wrap={hasMouse}
        bleed={hasMouse ? 0 : GUTTER}
        options={tabs}
        value={selectedTab}
        onChange={onChoose}
        style={styles.tabs}
      />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: SPACING.xs },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  sign: { fontSize: 28, lineHeight: 36 },
  title: { flex: 1, minWidth: 0, gap: 2 },
  tabs: { marginTop: SPACING.sm },
});
