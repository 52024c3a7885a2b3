import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { ClubManager } from '../../data/sport/clubManager';
import { RADIUS, SPACING, useColors } from '../../theme';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';

export interface LinkedClub {
  id: string;
  name: string;
  short_name?: string | null;
  logo_url: string | null;
}

const DEBOUNCE_MS = 300;

/** Links a team to its club, which provides crest and squad. Clubs of all sports are searched. */
export function ClubLinkField({
  club,
  onLink,
}: {
  club: LinkedClub | null;
  onLink: (club: LinkedClub | null) => void;
}) {
  const colors = useColors();
  const [input, setInput] = useState('');
  const [query, setQuery] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setQuery(input.trim()), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [input]);
  const results = useRead(query, async () => (query ? ClubManager.search(query) : []));
  const pick = (next: LinkedClub) => {
    onLink(next);
    setInput('');
    setQuery('');
  };
  return (
    <FieldGroup label="LINK TO REGISTERED CLUB (OPTIONAL)" style={styles.group}>
      {club ? (
        <View style={[styles.linked, { backgroundColor: colors.tint }]}>
          <Icon name="link" size={16} color="primaryInk" />
          <Text variant="row" numberOfLines={1} style={styles.name}>{`Linked: ${club.name}`}</Text>
          <IconButton
            kind="plain"
            icon="x"
            iconSize={18}
            color={colors.ink(colors.danger)}
            label={`Unlink ${club.name}`}
            onPress={() => onLink(null)}
          />
        </View>
      ) : (
        <SearchField value={input} onChangeText={setInput} placeholder="Search clubs on Dav Orozo..." />
      )}
      {!club && !!input.trim() && !!results.value?.length && (
        <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.found}>
          {results.value.map((result) => (
            <PersonRow
              key={result.id}
              avatar={{ name: result.name, url: result.logo_url, size: 36 }}
              title={result.name}
              mark={result.is_verified && <Icon name="check-circle" size={14} color="primaryInk" />}
              caption={result.city ?? undefined}
              onPress={() => pick(result)}
            />
          ))}
        </ScrollView>
      )}
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  group: { marginTop: SPACING.md },
  linked: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingLeft: SPACING.md,
    borderRadius: RADIUS.input,
  },
  name: { flex: 1 },
  // A half-visible row shows that the list scrolls.
  found: { maxHeight: 5.5 * 56 },
});
