/*
 * Lays out one list row from left to right: a fixed-width emoji, a text column with the title
 * above any children, and optional content after it. It keeps no state and takes only the divider
 * colour from the theme.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, useColors } from '../theme';
import { Text } from './Text';

interface AchievementRowProps {
  /** Screen reader label. */
  label: string;
  emoji: string;
  title: string;
  children?: ReactNode;
  /** Content at the right. */
  end?: ReactNode;
}

/** A row for one achievement: an emoji, a title and a description. */
export function AchievementRow({ label, emoji, title, children, end }: AchievementRowProps) {
  const colors = useColors();
  // The emoji is hidden from screen readers and doesn't grow with the system's text size, so it
  // keeps fitting its column of 28 points.
  return (
    <View role="region" aria-label={label} style={[styles.row, { borderBottomColor: colors.line }]}>
      <Text maxFontSizeMultiplier={1} style={styles.emoji} aria-hidden>
        {emoji}
      </Text>
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        {children}
      </View>
      {end}
    </View>
  );
}

/**
 * The text column takes the width that is left, and `minWidth: 0` lets it shrink below the width
 * of its content on the web, so a long title wraps instead of pushing `end` out.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingBottom: ROW_GAP,
    borderBottomWidth: 1,
  },
  emoji: { width: 28, fontSize: 24, lineHeight: 30, textAlign: 'center' },
  text: { flex: 1, minWidth: 0 },
});
