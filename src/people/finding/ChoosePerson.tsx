import { useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native';
import { usePause } from '../../core/hooks/usePause';
import { tell } from '../../core/tell';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager } from '../../data/ranking/discoveryManager';
import type { DoorProps, Person } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { useListEnd } from '../../ui/useListEnd';
import { choosable, readFollowed } from './choosable';

/** Finds a person to do something with: whom the user follows at once, anybody else by name. */
export default function ChoosePerson({
  title,
  caption,
  action,
  onChoose,
  onClose,
}: DoorProps<'choosePerson'>) {
  const roles = useRoles();
  const listEnd = useListEnd();
  const userId = useAuth().user?.id ?? '';
  const [text, setText] = useState('');
  const [chosenId, setChosenId] = useState<string | null>(null);
  const name = text.trim().replace(/^@/, '');
  const asked = usePause(name);
  const followed = useRead(userId, () => readFollowed(userId));
  const found = useRead(
    'people',
    async () => (asked ? DiscoveryManager.findRavazu('all', asked) : []),
    asked,
  );
  const { state, reload } = name ? found : followed;

  const choose = async (person: Person) => {
    setChosenId(person.id);
    const isDone = await onChoose(person).catch(() => tell('That did not work. Try again.', 'error'));
    if (isDone) onClose();
    else setChosenId(null);
  };

  return (
    <Sheet title={title} caption={caption} maxHeight={0.75} scroll={false} onClose={onClose}>
      <SearchField
        autoFocus
        placeholder="Search by username..."
        value={text}
        onChangeText={setText}
        style={styles.search}
      />
      <FlatList
        data={choosable(name, followed.value, found.value)}
        keyboardShouldPersistTaps="handled"
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <PersonRow
            avatar={{ name: item.username, url: item.avatar_url, size: 40 }}
            title={item.display_name || item.username}
            caption={`@${item.username}`}
            accessibilityLabel={`${action} @${item.username}`}
            inset={SPACING.sm}
            side={
              chosenId === item.id ? (
                <ActivityIndicator size={20} color={roles.primaryInk} />
              ) : (
                <View style={[styles.action, { backgroundColor: roles.tint }]}>
                  <Text variant="label" color="primaryInk">
                    {action}
                  </Text>
                </View>
              )
            }
            onPress={chosenId ? undefined : () => void choose(item)}
          />
        )}
        ListEmptyComponent={
          state === 'error' ? undefined : (
            <ListStates
              state={asked === name ? state : 'loading'}
              empty={name ? `Nobody called “${name}” can be found.` : 'Search for somebody by their name.'}
            />
          )
        }
        ListFooterComponent={
          state === 'error' ? <InlineError title="People could not be loaded" onRetry={reload} /> : undefined
        }
        style={styles.people}
        contentContainerStyle={listEnd}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  search: { marginBottom: SPACING.sm },
  people: { marginHorizontal: -SPACING.sm },
  action: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: SPACING.md,
    borderRadius: RADIUS.badge,
  },
});
