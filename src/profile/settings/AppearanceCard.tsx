import { useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { genderKey } from '../../core/text/gender';
import { GUTTER, RING, ROW_GAP, THEMES, type Theme, useRoles, useTheme } from '../../theme';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { Panel } from '../Panel';
import { useOwnRow } from '../page/useOwnRow';
import { CurrencyPicker } from './CurrencyPicker';
import { WritingStylePicker } from './WritingStylePicker';

const CARD = 122;
/** So much of the card before the chosen one tells that there are others. */
const PEEK = 40;

export function AppearanceCard() {
  const row = useOwnRow();
  const { currentTheme, changeTheme } = useTheme();
  const group = genderKey(row?.gender) ?? 'non_binary';
  const themes = THEMES[group];
  const strip = useRef<ScrollViewInstance>(null);
  const chosenAt = themes.findIndex(({ id }) => id === currentTheme.id);
  return (
    <Panel rows icon="droplet" title="Appearance">
      <Text variant="over">Aura</Text>
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={false}
        onLayout={() =>
          strip.current?.scrollTo({ x: Math.max(0, chosenAt * (CARD + ROW_GAP) - PEEK), animated: false })
        }
        style={styles.strip}
        contentContainerStyle={styles.strip2}
      >
        <View role="radiogroup" aria-label="Aura" {...choiceKeys} style={styles.cards}>
          {themes.map((theme, at) => {
            const chosen = at === chosenAt;
            return (
              <ThemeCard
                key={theme.id}
                theme={theme}
                chosen={chosen}
                tabIndex={tabStop(at === Math.max(0, chosenAt))}
                onPress={() => changeTheme(group, at)}
              />
            );
          })}
        </View>
      </ScrollView>
      <View>
        <WritingStylePicker gender={group} />
        <CurrencyPicker />
      </View>
    </Panel>
  );
}

interface ThemeCardProps {
  theme: Theme;
  chosen: boolean;
  tabIndex?: 0 | -1;
  onPress: () => void;
}

/** In the theme's own colours. */
function ThemeCard({ theme, chosen, tabIndex, onPress }: ThemeCardProps) {
  const roles = useRoles();
  return (
    <PressableScale
      accessibilityRole="radio"
      accessibilityLabel={theme.name}
      accessibilityState={{ checked: chosen }}
      tabIndex={tabIndex}
      haptic="select"
      onPress={onPress}
      style={[
        styles.card,
        { backgroundColor: theme.background, borderColor: chosen ? roles.text : roles.line },
      ]}
    >
      <View style={styles.top}>
        <View style={[styles.dot, { backgroundColor: theme.primary }]} />
        {chosen && (
          <View style={[styles.check, { backgroundColor: theme.primary }]}>
            <Icon name="check" size={12} color={roles.on(theme.primary)} />
          </View>
        )}
      </View>
      <Text variant="label" color={theme.text || '#ffffff'} numberOfLines={1}>
        {theme.name}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  strip: { marginHorizontal: -GUTTER, marginVertical: -RING },
  strip2: { paddingHorizontal: GUTTER, paddingVertical: RING },
  cards: { flexDirection: 'row', gap: ROW_GAP },
  card: {
    width: CARD,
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
