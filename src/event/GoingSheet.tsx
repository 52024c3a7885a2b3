/*
 * Shows who is going to an event in a sheet, with the total in its title. The list is read only
 * for signed-in users and read again when a guest broadcast arrives. Signed-out users and users in
 * incognito mode get an explanation in place of names where the list is empty.
 */
import { StyleSheet } from 'react-native';
import { groupThousands } from '../core/text/numbers';
import { useRead } from '../data/kit/useRead';
import { floorScore } from '../data/people/ranks';
import type { Event } from '../data/records';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { INCOGNITO_NAMES_TEXT, useIsIncognito } from '../eventkit/useHiddenNamesReason';
import { MembersOnly } from '../shell/MembersOnly';
import { openProfile } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { ListStates } from '../ui/ListStates';
import { Sheet } from '../ui/overlay/Sheet';
import { PersonRow } from '../ui/PersonRow';
import { Text } from '../ui/Text';
import { readGoingPeople } from './goingPeople';

/**
 * Limits the rows, not the count: with 120 going, the title says 120, the sheet lists up to 50,
 * and the last line reads "and 70 more".
 */
const MAX_GOING_PEOPLE = 50;

/** Lists the people who are going. Refetched each time it opens. */
export function GoingSheet({
  event: { id: eventId, going },
  onClose,
}: {
  event: Event;
  onClose: () => void;
}) {
  const userId = useAuth().user?.id;
  // The key contains the user's ID, so signing in or switching accounts changes it. A signed-out
  // user gets null without a request.
  const {
    state,
    value: people,
    reload,
  } = useRead(`${eventId} ${userId}`, async () =>
    userId ? readGoingPeople(eventId, MAX_GOING_PEOPLE) : null,
  );
  useEventBroadcasts(eventId, 'guests', reload);
  const isIncognito = useIsIncognito();
  // The event's count can lag behind the list just read: with a count of 12 and 13 people, the
  // title shows 13. The empty text has three cases: hidden names for incognito users, an
  // invitation to be first, and a members-only note with the count for signed-out users.
  return (
    <Sheet
      // Show the total number: the list contains only the first people.
      title={`Who's Locked In${people ? ` (${Math.max(going, people.length)})` : ''}`}
      label="Who's Locked In"
      maxHeight={0.7}
      onClose={onClose}
    >
      <ListStates
        state={state}
        label="Who's Locked In"
        empty={
          userId && going > 0 && isIncognito ? (
            INCOGNITO_NAMES_TEXT
          ) : userId || !going ? (
            'No one has Vibed yet — be first!'
          ) : (
            <MembersOnly icon="users" title={`${going} locked in`} message="Members see who they are." />
          )
        }
        onRetry={reload}
      >
        {people?.map(({ id, username, avatar_url, vibe_score, identity_mode }) => (
          <PersonRow
            key={id}
            avatar={{ name: username, url: avatar_url, size: 40 }}
            title={`@${username ?? 'raroz'}`}
            caption={
              identity_mode === 'ghost' ? undefined : `⚡ ${groupThousands(floorScore(vibe_score))} pts`
            }
            captionColor="primaryInk"
            // Users in ghost mode have an alias and no profile to open.
            onPress={
              identity_mode === 'ghost'
                ? undefined
                : () => void openProfile(id, { id, username: username ?? '', avatar_url })
            }
          />
        ))}
      </ListStates>
      {!!people?.length && going > people.length && (
        <Text variant="caption" center style={styles.empty}>
          {`and ${going - people.length} more${isIncognito ? `. ${INCOGNITO_NAMES_TEXT}` : ''}`}
        </Text>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({ empty: { paddingVertical: 20 } });
