/*
 * Lists stored searches while the search field is empty, to be repeated, forgotten one by one or
 * cleared together. The list lives in local state and is read from storage each time the field
 * becomes empty; every removal changes both, the state first. With text in the field or no
 * searches left it renders nothing.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { FILTER_PILL_HEIGHT } from '../feedColumnLayout';
import { loadSearchHistory, saveSearchHistory } from './searchHistory';

interface SearchHistoryBarProps {
  /** Current search text. The history is only shown while it is empty. */
  currentQuery: string;
  onSelect: (text: string) => void;
  /** Distance by which the strip extends beyond its column. */
  bleed?: number;
}

/** Shows recent searches. A tap repeats one. */
export default function SearchHistoryBar({ currentQuery, onSelect, bleed = 0 }: SearchHistoryBarProps) {
  const colors = useColors();
  const [searches, setSearches] = useState<string[]>([]);
  const isOpen = !currentQuery;
  // Depends on emptiness, not on the text: typing further letters reads nothing, while clearing
  // the field reads again and so picks up what was stored in between.
  useEffect(() => {
    if (isOpen) void loadSearchHistory().then(setSearches);
  }, [isOpen]);

  if (!isOpen || !searches.length) return null;
  // Takes the whole new list, not a change to it. The row updates without waiting for the save; an
  // empty list from "Clear all" makes the bar vanish at once.
  const updateHistory = (next: string[]) => {
    setSearches(next);
    void saveSearchHistory(next);
  };
  // The negative margin and the equal padding belong together: with a bleed of 16 the scroller
  // reaches 16 past the column on both sides, yet the first chip still starts at the column's
  // edge. Handled taps let a chip react at the first touch while the keyboard is open.
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      aria-label="Recent searches"
      style={{ marginHorizontal: -bleed }}
      contentContainerStyle={[styles.row, { paddingHorizontal: bleed }]}
    >
      {searches.map((text) => (
        <View key={text} style={[styles.chip, { backgroundColor: colors.fill }]}>
          <PressableScale
            accessibilityLabel={`Search again: ${text}`}
            hitSlop={{ top: 6, bottom: 6 }}
            onPress={() => onSelect(text)}
            style={styles.text}
          >
            <Icon name="clock" size={14} color="muted" />
            <Text variant="label" numberOfLines={1} style={styles.words}>
              {text}
            </Text>
          </PressableScale>
          <IconButton
            icon="x"
            label={`Forget ${text}`}
            kind="plain"
            size={28}
            iconSize={14}
            color={colors.muted}
            onPress={() => updateHistory(searches.filter((search) => search !== text))}
          />
        </View>
      ))}
      <Button kind="ghost" label="Clear all" onPress={() => updateHistory([])} style={styles.clear} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { gap: SPACING.sm, alignItems: 'center', paddingBottom: SPACING.sm },
  chip: { minHeight: 32, borderRadius: 16, flexDirection: 'row', alignItems: 'center' },
  text: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingLeft: 12 },
  words: { maxWidth: 150 },
  // Keeps the row at the height of the filter pills that it replaces.
  clear: { marginVertical: (FILTER_PILL_HEIGHT - 44) / 2 },
});
