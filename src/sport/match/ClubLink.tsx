import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { ClubManager } from '../../data/sport/clubManager';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Group } from '../../ui/form/Group';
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

/** The keyboard's pace. */
const PAUSE_MS = 300;

/** Finds the club behind a team, which brings its crest and its squad along. Whatever it plays: it is found by its name. */
export function ClubLink({
  club,
  onLink,
}: {
  club: LinkedClub | null;
  onLink: (club: LinkedClub | null) => void;
}) {
  const roles = useRoles();
  const [typed, setTyped] = useState('');
  const [asked, setAsked] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setAsked(typed.trim()), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [typed]);
  const found = useRead(asked, async () => (asked ? ClubManager.search(asked) : []));
  const pick = (next: LinkedClub) => {
    onLink(next);
    setTyped('');
    setAsked('');
  };
  return (
    <Group label="LINK TO REGISTERED CLUB (OPTIONAL)" style={styles.group}>
      {club ? (
        <View style={[styles.linked, { backgroundColor: roles.tint }]}>
          <Icon name="link" size={16} color="primaryInk" />
          <Text variant="row" numberOfLines={1} style={styles.name}>{`Linked: ${club.name}`}</Text>
          <IconButton
            kind="plain"
            icon="x"
            iconSize={18}
            color={roles.ink(roles.danger)}
            label={`Unlink ${club.name}`}
            onPress={() => onLink(null)}
          />
        </View>
      ) : (
        <SearchField value={typed} onChangeText={setTyped} placeholder="Search clubs on Dav Orozo..." />
      )}
      {!club && !!typed.trim() && !!found.value?.length && (
        <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.found}>
          {found.value.map((one) => (
            <PersonRow
              key={one.id}
              avatar={{ name: one.name, url: one.logo_url, size: 36 }}
              title={one.name}
              mark={one.is_verified && <Icon name="check-circle" size={14} color="primaryInk" />}
              caption={one.city ?? undefined}
              onPress={() => pick(one)}
            />
          ))}
        </ScrollView>
      )}
    </Group>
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
  // Half a row shows that the list scrolls.
  found: { maxHeight: 5.5 * 56 },
});
