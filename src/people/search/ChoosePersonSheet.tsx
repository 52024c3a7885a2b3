/*
 * Lets the user pick one person and hands the choice to the caller's `onChoose`. The typed text is
 * reduced to a name, which decides whether the followed people or the debounced search drive the
 * loading, error and retry states. `selectablePeople` gets the name and both results and returns
 * the rows. Choosing locks the rows until `onChoose` settles, and only a truthy result closes the
 * sheet.
 */
import { useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager } from '../../data/ranking/discoveryManager';
import type { Person, ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, SPACING, useColors } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { useListBottomPadding } from '../../ui/useListBottomPadding';
import { readFollowedPeople, selectablePeople } from './selectablePeople';

/** Selects a person: followed users are listed at once, others are found by name. */
export default function ChoosePersonSheet({
  title,
  caption,
  action,
  onChoose,
  onClose,
}: ScreenProps<'choosePerson'>) {
  const colors = useColors();
  const listEnd = useListBottomPadding();
  const userId = useAuth().user?.id ?? '';
  const [text, setText] = useState('');
  // Id of the person being processed, null when none is. While it is set, no row has an `onPress`,
  // so a second choice can't start, and the chosen row shows a spinner.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const name = text.trim().replace(/^@/, '');
  // Lags behind `name` while the user types. Until both match, an empty list shows as loading, so
  // "Nobody called" isn't said of a name that hasn't been searched.
  const debouncedName = useDebouncedValue(name);
  const followed = useRead(userId, () => readFollowedPeople(userId));
  // An empty name resolves to no results without a request.
  const searchResults = useRead(
    'people',
    async () => (debouncedName ? DiscoveryManager.findRavazu('all', debouncedName) : []),
    debouncedName,
  );
  // Taken from the list in use, so Retry repeats the read that failed and not the other one.
  const { state, reload } = name ? searchResults : followed;

  const choose = async (person: Person) => {
    setChosenId(person.id);
    // A rejection ends in a toast here, so it doesn't escape from the row's `void choose(item)`.
    const isDone = await onChoose(person).catch(() => showToast('That did not work. Try again.', 'error'));
    // The parent closes the sheet through `onClose`; otherwise clearing the id makes the rows
    // pressable for another try.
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
        data={selectablePeople(name, followed.value, searchResults.value)}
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
                <ActivityIndicator size={20} color={colors.primaryInk} />
              ) : (
                <View style={[styles.action, { backgroundColor: colors.tint }]}>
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
              state={debouncedName === name ? state : 'loading'}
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
