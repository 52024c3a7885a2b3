import { StyleSheet, View } from 'react-native';
import { feature, HIDDEN_TABS } from '../core/settings/features';
import { hasDoor } from '../shell/doors';
import { useIdentity } from '../shell/identity/useIdentity';
import type { FeedSection } from '../shell/slots';
import { SPACING, useRoles } from '../theme';
import { BrandLogo } from '../ui/BrandLogo';
import { useColumn } from '../ui/Column';
import { IconButton } from '../ui/IconButton';
import { SearchField } from '../ui/SearchField';
import { Text } from '../ui/Text';
import { saveSearch } from './search/searchHistory';

const ROOMY = 480;

interface FeedBarProps {
  text: string;
  onChangeText: (text: string) => void;
  onSearch: (text: string) => void;
  section: FeedSection;
  onRoulette: () => void;
  onPathMap: () => void;
}

/** The mark, the search, and the ways on from the feed. */
export function FeedBar({ text, onChangeText, onSearch, section, onRoulette, onPathMap }: FeedBarProps) {
  const roles = useRoles();
  const { identityMode, modeConfig } = useIdentity();
  const column = useColumn();
  // On a phone, what is typed needs the room.
  const isTyping = !!text && column < ROOMY;
  return (
    <View style={styles.bar}>
      <BrandLogo size={36} showGlow />
      <View style={[styles.words, isTyping && styles.away]}>
        <Text color="primaryInk" maxFontSizeMultiplier={1.1} style={styles.wordmark}>
          ZUZEZ
        </Text>
        <View style={styles.under}>
          <Text variant="tab" color="muted" maxFontSizeMultiplier={1.1} style={styles.drop}>
            DROP
          </Text>
          {identityMode !== 'public' && (
            <Text
              variant="tab"
              color={roles.softInk(modeConfig.color)}
              style={[styles.mode, { backgroundColor: roles.soft(modeConfig.color) }]}
            >
              {modeConfig.label.toUpperCase()}
            </Text>
          )}
        </View>
      </View>
      <SearchField
        pill
        placeholder="Search..."
        value={text}
        onChangeText={onChangeText}
        onSubmitEditing={() => {
          onSearch(text);
          void saveSearch(text);
        }}
        style={styles.search}
      />
      <View style={[styles.buttons, isTyping && styles.away]}>
        {HIDDEN_TABS.includes('reels') && (
          <IconButton
            kind="plain"
            size={40}
            icon="film"
            label="Reels"
            onPress={() => section.onNavigateToReels()}
          />
        )}
        {!!section.userId && feature('pathMap') && hasDoor('pathMap') && (
          <IconButton kind="plain" size={40} icon="map" label="Path map" onPress={onPathMap} />
        )}
        {hasDoor('roulette') && (
          <IconButton kind="plain" size={40} icon="compass" label="Voru Roulette" onPress={onRoulette} />
        )}
        {hasDoor('postEvent') && (
          <IconButton kind="framed" size={40} icon="plus" label="Post a Yolv" onPress={section.onPostEvent} />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 10, paddingBottom: SPACING.xs },
  words: { flexShrink: 0 },
  away: { display: 'none' },
  wordmark: { fontSize: 16, lineHeight: 18, fontWeight: '900', letterSpacing: 1 },
  under: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  drop: { fontSize: 11, fontWeight: '800', letterSpacing: 2 },
  mode: { borderRadius: 4, paddingHorizontal: 4, fontWeight: '800' },
  search: { flex: 1, minWidth: 0 },
  buttons: { flexDirection: 'row', alignItems: 'center' },
});
