/*
 * Shows the people the signed-in user has blocked, the latest block first, and lets the user
 * unblock them in place. The list is mounted inside the unfolding section, and only when there is
 * a user id to query with. An unblock does not read the list again: the id joins a local array,
 * and the rows already loaded are filtered against it.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { tell } from '../../core/tell';
import { useRead } from '../../data/kit/useRead';
import { BlockManager } from '../../data/people/blockManager';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { PersonRow } from '../../ui/PersonRow';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { Unfolding } from '../Unfolding';

/** Read when it is unfolded. */
export function BlockedPeople() {
  const userId = useAuth().user?.id;
  return (
    <Unfolding icon="user-x" title="Blocked people">
      {userId && <BlockedList userId={userId} />}
    </Unfolding>
  );
}

function BlockedList({ userId }: { userId: string }) {
  // Ids unblocked since this list was mounted. They are kept apart from the read result, which
  // stays as it was loaded.
  const [freed, setFreed] = useState<string[]>([]);
  const { state, value, reload } = useRead(`blocked:${userId}`, () =>
    callRead('BlockedPeople', () =>
      backendClient
        .from('user_blocks')
        .select('blocked_id, profiles!user_blocks_blocked_id_fkey(username, avatar_url)')
        .eq('blocker_id', userId)
        .order('created_at', { ascending: false })
        .limit(500),
    ),
  );
  // The value is tested before the state, so rows that are already loaded stay on screen even if
  // the state is an error.
  if (!value) {
    return state === 'error' ? (
      <InlineError title="The list could not be loaded" onRetry={reload} />
    ) : (
      <SkeletonRows count={2} />
    );
  }

  const unblock = async (id: string, name: string) => {
    // A falsy result returns before the id is recorded, so the row and its button remain for
    // another attempt.
    if (!(await BlockManager.unblock(userId, id)))
      return tell(`@${name} is still blocked. Check your connection and try again.`, 'error');
    // Appends to the latest array, because two unblocks may overlap and the array of this render
    // could be out of date.
    setFreed((now) => [...now, id]);
    tell(`@${name} can see you again`, 'info');
  };
  // With a, b and c loaded and b freed, a and c remain. Freeing those too brings up the text for
  // an empty list.
  const rows = value.filter(({ blocked_id }) => !freed.includes(blocked_id));
  if (!rows.length) return <Text variant="caption">You have blocked nobody.</Text>;
  return (
    <View>
      {rows.map(({ blocked_id, profiles: person }) => {
        // A block can come back without a profile. Its row then has a plain phrase for a title,
        // without the @ sign.
        const name = person?.username ?? 'somebody who left';
        return (
          <PersonRow
            key={blocked_id}
            avatar={{ name, url: person?.avatar_url }}
            title={person ? `@${name}` : name}
            end={
              <Button
                kind="smallOutline"
                label="Unblock"
                accessibilityLabel={`Unblock ${name}`}
                onPress={() => unblock(blocked_id, name)}
              />
            }
          />
        );
      })}
    </View>
  );
}
