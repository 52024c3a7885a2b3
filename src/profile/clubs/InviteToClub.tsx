/*
 * Searches people while the user types and sends a club invitation to the one who is pressed. The
 * typed text is cleaned into `name`, `usePause` delays it into `asked`, and `asked` drives the
 * read that fills the list. Pressing a row locks the list, then either closes the sheet or reports
 * the failure and unlocks it.
 */
import { useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { usePause } from '../../core/hooks/usePause';
import { tell } from '../../core/tell';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager } from '../../data/ranking/discoveryManager';
import { MembershipManager } from '../../data/sport/membershipManager';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { SearchField } from '../../ui/SearchField';
import { whyNot } from './whyNot';

/** Finds somebody by name and asks them into a club; they decide. */
export default function InviteToClub({ club, onClose }: DoorProps<'inviteToClub'>) {
  const { user } = useAuth();
  const [text, setText] = useState('');
  // Id of the person being invited. While it is set no row reacts to a press, so a second
  // invitation can't start.
  const [invited, setInvited] = useState<string | null>(null);
  const name = text.trim().replace(/^@/, '');
  const asked = usePause(name);
  // With nothing to look for, the list is empty and no search is sent.
  const found = useRead(
    'people',
    async () => (asked ? DiscoveryManager.findRavazu('all', asked) : []),
    asked,
  );
  // While `asked` lags behind `name`, the value still belongs to the earlier text. Counting that
  // as loading keeps "Nobody called…" from appearing for a name that hasn't been searched yet.
  const isLoading = found.state === 'loading' || asked !== name;

  const invite = async (id: string) => {
    if (!user) return;
    // Set before the request, and not cleared on success because the sheet is closing then.
    setInvited(id);
    try {
      await MembershipManager.invite(club.id, user.id, id);
      tell('Invitation sent!', 'success');
      onClose();
    } catch (error) {
      tell(whyNot(error, 'The invitation was not sent. Check your connection and try again.'), 'error');
      // Makes the rows pressable again, so the user can retry or choose somebody else.
      setInvited(null);
    }
  };

  return (
    <Sheet title="Invite a Player" caption={club.name} maxHeight={0.75} scroll={false} onClose={onClose}>
      <SearchField
        autoFocus
        placeholder="Search by username..."
        value={text}
        onChangeText={setText}
        style={styles.search}
      />
      <FlatList
        data={name ? found.value : []}
        keyboardShouldPersistTaps="handled"
        keyExtractor={({ id }) => id}
        renderItem={({ item: { id, username, display_name, avatar_url } }) => (
          <PersonRow
            avatar={{ name: username, url: avatar_url, size: 40 }}
            title={display_name || username}
            caption={`@${username}`}
            accessibilityLabel={`Invite @${username}`}
            inset={SPACING.sm}
            side={<Icon name="user-plus" size={18} color="primaryInk" />}
            onPress={invited ? undefined : () => void invite(id)}
          />
        )}
        ListEmptyComponent={
          <View>
            <ListStates
              state={!name ? 'ready' : isLoading ? 'loading' : found.state}
              label="People"
              onRetry={found.reload}
              empty={
                name ? `Nobody called “${name}” can be found.` : 'Whoever you invite decides for themselves.'
              }
            />
          </View>
        }
        style={styles.people}
        contentContainerStyle={styles.list}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  search: { marginBottom: SPACING.sm },
  people: { marginHorizontal: -SPACING.sm },
  list: { paddingBottom: SPACING.xl },
});
