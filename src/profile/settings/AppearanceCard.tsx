/*
 * Lets the user pick a theme from a scrolling row of previews, with pickers for writing style and
 * currency below. The gender in the user's profile row chooses the list of themes and is also
 * passed to the writing style picker. The position of the current theme in that list drives the
 * selection mark, the scroll offset and the card that Tab reaches.
 */
import { useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { genderKey } from '../../core/text/gender';
import {
  FOCUS_RING_SPACE,
  findThemeById,
  GUTTER,
  ROW_GAP,
  ROYAL_OBSIDIAN,
  THEMES,
  type Theme,
  useColors,
  useTheme,
} from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { SettingsPanel } from '../SettingsPanel';
import { CurrencyPicker } from './CurrencyPicker';
import { WritingStylePicker } from './WritingStylePicker';

/**
 * Used by the card's style and by the scroll offset, which is right only while both share the same
 * width.
 */
const CARD_WIDTH = 122;
/** Visible part of the previous card, which shows that the row scrolls. */
const PEEK_WIDTH = 40;

export function AppearanceCard() {
  const row = useOwnProfileRow();
  const { currentTheme, changeTheme } = useTheme();
  // Falls back to "non_binary" if there is no row or no usable gender, so there is a list to show
  // in that case too.
  const group = genderKey(row?.gender) ?? 'non_binary';
  // The extra theme in front shifts the others by one, so a position in this row is not the index
  // within THEMES. The press handler therefore looks the theme up by its id.
  const themes = group === 'male' ? THEMES.male : [ROYAL_OBSIDIAN, ...THEMES[group]];
  // Needed to scroll to the selected card on layout. With a gap of 10, index 2 would give 2 * 132
  // - 40 = 224; for index 0 the result is negative and is raised to 0.
  const strip = useRef<ScrollViewInstance>(null);
  // Is -1 if the current theme is not in this list. Then no card is marked, the row starts at 0
  // and the first card takes the tab stop.
  const selectedIndex = themes.findIndex(({ id }) => id === currentTheme.id);
  return (
    <SettingsPanel rows icon="droplet" title="Appearance">
      <Text variant="over">Aura</Text>
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={false}
        onLayout={() =>
          strip.current?.scrollTo({
            x: Math.max(0, selectedIndex * (CARD_WIDTH + ROW_GAP) - PEEK_WIDTH),
            animated: false,
          })
        }
        style={styles.strip}
        contentContainerStyle={styles.strip2}
      >
        <View role="radiogroup" aria-label="Aura" {...arrowKeyNavigation} style={styles.cards}>
          {themes.map((theme, index) => {
            const isSelected = index === selectedIndex;
            return (
              <ThemeCard
                key={theme.id}
                theme={theme}
                isSelected={isSelected}
                tabIndex={rovingTabIndex(index === Math.max(0, selectedIndex))}
                onPress={() => {
                  // changeTheme wants a gender and an index, which the lookup supplies; an unknown
                  // id changes nothing.
                  const choice = findThemeById(theme.id);
                  if (choice) changeTheme(choice.gender, choice.index);
                }}
              />
            );
          })}
        </View>
      </ScrollView>
      <View>
        <WritingStylePicker gender={group} />
        <CurrencyPicker />
      </View>
    </SettingsPanel>
  );
}

interface ThemeCardProps {
  theme: Theme;
  isSelected: boolean;
  /**
   * One card in the group has 0 and the others -1, so Tab stops once and the arrow keys move
   * between the cards.
   */
  tabIndex?: 0 | -1;
  onPress: () => void;
}

/** Preview of a theme in its own colors. */
function ThemeCard({ theme, isSelected, tabIndex, onPress }: ThemeCardProps) {
  // The active theme supplies only the border and the contrast colour of the check; fill, dot and
  // name use the previewed theme.
  const colors = useColors();
  return (
    <PressableScale
      accessibilityRole="radio"
      accessibilityLabel={theme.name}
      accessibilityState={{ checked: isSelected }}
      tabIndex={tabIndex}
      haptic="select"
      onPress={onPress}
      style={[
        styles.card,
        { backgroundColor: theme.background, borderColor: isSelected ? colors.text : colors.line },
      ]}
    >
      <View style={styles.top}>
        <View style={[styles.dot, { backgroundColor: theme.primary }]} />
        {isSelected && (
          <View style={[styles.check, { backgroundColor: theme.primary }]}>
            <Icon name="check" size={12} color={colors.on(theme.primary)} />
          </View>
        )}
      </View>
      <Text variant="label" color={theme.text || '#ffffff'} numberOfLines={2}>
        {theme.name}
      </Text>
    </PressableScale>
  );
}

/**
 * The negative margins of "strip" cancel the padding of "strip2": the row scrolls to the panel's
 * edges while its first card stays aligned, and the focus ring has room inside the clipping scroll
 * view. The border is 2 wide in either state, so selecting a card does not move its content.
 */
const styles = StyleSheet.create({
  strip: { marginHorizontal: -GUTTER, marginVertical: -FOCUS_RING_SPACE },
  strip2: { paddingHorizontal: GUTTER, paddingVertical: FOCUS_RING_SPACE },
  cards: { flexDirection: 'row', gap: ROW_GAP },
  card: {
    width: CARD_WIDTH,
    height: 96,
    borderRadius: 14,
    borderWidth: 2,
    padding: ROW_GAP,
    justifyContent: 'space-between',
  },
  top: { flexDirection: 'row', justifyContent: 'space-between' },
  dot: { width: 26, height: 26, borderRadius: 13 },
  check: { width: 20, height: 20, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
});
