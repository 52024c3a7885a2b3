import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PersonRow } from '../../ui/PersonRow';
import type { GuestCandidate, PlayerSearchResult } from './usePerformerEditor';

interface GuestSuggestionsProps {
  results: readonly PlayerSearchResult[];
  /** Typed name, offered as a new player card. */
  newName: string | null;
  adding: string | null;
  onAdd: (candidate: GuestCandidate) => void;
}

/** Search results below the field; the option to create a new card is last. */
export function GuestSuggestions({ results, newName, adding, onAdd }: GuestSuggestionsProps) {
  const colors = useColors();
  const addIcon = (key: string) =>
    adding === key ? (
      <ActivityIndicator size={20} color={colors.primaryInk} />
    ) : (
      <Icon name="plus-circle" size={20} color="primaryInk" />
    );
  return (
    <View
      role="list"
      aria-label="Found players"
      style={[styles.panel, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      {results.map((player) => (
        <View key={player.id} role="listitem">
          <PersonRow
            avatar={{ name: player.full_name, url: player.photo_url, size: 40 }}
            title={player.known_as || player.full_name}
            caption={
              [player.primary_position, player.sport_type].filter(Boolean).join(' · ') || 'Existing player'
            }
            side={addIcon(player.id)}
            onPress={() => onAdd(player)}
            inset={ROW_GAP}
            style={styles.row}
          />
        </View>
      ))}
      {newName && (
        <View role="listitem">
          <PersonRow
            avatar={{ badge: { icon: 'user-plus', color: colors.primary }, size: 40 }}
            title={`Create “${newName}”`}
            caption="New player identity"
            side={addIcon('new')}
            onPress={() => onAdd({ newName })}
            inset={ROW_GAP}
            style={styles.row}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: RADIUS.glass },
  row: { minHeight: 60 },
});
