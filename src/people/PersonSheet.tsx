/*
 * Shows a person's profile in a sheet with a button to follow them. One read fetches the profile
 * and the follow state together; the profile passes through the privacy rules before it is drawn,
 * while the follow state goes into `eventStore`, where `FollowButton` picks it up. The button
 * therefore shows the shared state and not a copy held by the sheet.
 */
import { StyleSheet, View } from 'react-native';
import { samePerson } from '../core/store/personal';
import { useRead } from '../data/kit/useRead';
import { UserManager } from '../data/people/userManager';
import { followHost } from '../eventkit/deeds';
import { eventStore, useFollows } from '../eventkit/eventStore';
import { type DoorProps, openSignIn } from '../shell/doors';
import { useIdentity } from '../shell/identity/useIdentity';
import { useAuth } from '../shell/session/useAuth';
import { SPACING } from '../theme';
import { Avatar } from '../ui/Avatar';
import { Button } from '../ui/Button';
import { EmptyState } from '../ui/EmptyState';
import { ErrorState } from '../ui/ErrorState';
import { Sheet } from '../ui/overlay/Sheet';
import { SkeletonRows } from '../ui/Skeleton';
import { Text } from '../ui/Text';

/** A person: picture, name, bio, and whether to follow them. */
export default function PersonSheet({ userId, onClose }: DoorProps<'profile'>) {
  const { applyProfilePrivacy } = useIdentity();
  const viewerId = useAuth().user?.id ?? null;
  // The viewer is part of the key, so signing in while the sheet is open changes it from "x:null"
  // to "x:y" and reads again for the new viewer.
  const { state, value, reload } = useRead(`${userId}:${viewerId}`, async () => {
    // Taken before the requests start, so a follow made while they run has a later time than this
    // answer.
    const askedAt = Date.now();
    // Has to be created before the `await` to remember who asked. Checked afterwards, it keeps an
    // answer for one viewer from being stored for another.
    const isSame = samePerson();
    const [found, follows] = await Promise.all([
      UserManager.getProfile(userId),
      UserManager.isFollowing(viewerId, userId),
    ]);
    // One failed half fails the whole read. `null` is not caught here: a profile that does not
    // exist is an answer, not an error.
    if (found === undefined || follows === undefined) return undefined;
    if (isSame()) eventStore.learnFollow(userId, follows, askedAt);
    // Wrapped in an object so that a `null` profile still makes `value` truthy. Otherwise it would
    // look as if nothing had been read.
    return { found };
  });
  // `null` means there is nobody to show and brings up the empty state, while `undefined` means
  // nothing has been read yet. That is why the check below compares strictly with `null`.
  const person = value && applyProfilePrivacy(value.found, userId);

  // Skeleton and error both require a missing `value`, so a failed reload leaves a person already
  // shown in place.
  return (
    <Sheet maxHeight={0.9} label="Profile" onClose={onClose}>
      {!value && state === 'loading' && <SkeletonRows count={1} avatar={84} />}
      {person === null && (
        <EmptyState
          icon="user-x"
          title="Nobody to see here"
          message="This profile is gone, or its owner does not want to be seen right now."
        />
      )}
      {!value && state === 'error' && (
        <ErrorState
          title="This profile could not be loaded"
          message="Check your connection and try again."
          onRetry={reload}
        />
      )}
      {person && (
        <View style={styles.page}>
          <View style={styles.head}>
            <Avatar name={person.username} url={person.avatar_url} size={84} ring />
            <FollowButton personId={userId} viewerId={viewerId} name={person.username} />
          </View>
          <View>
            <Text variant="title">@{person.username}</Text>
            {!!person.display_name && person.display_name !== person.username && (
              <Text color="muted">{person.display_name}</Text>
            )}
          </View>
          {/* Their own words would give a ghost away. */}
          {!!person.bio && !person._isGhost && <Text>{person.bio}</Text>}
        </View>
      )}
    </Sheet>
  );
}

interface FollowButtonProps {
  personId: string;
  /**
   * Null when nobody is signed in; the button then leads to sign-in.
   */
  viewerId: string | null;
  name: string;
}

function FollowButton({ personId, viewerId, name }: FollowButtonProps) {
  const follows = useFollows(personId);
  // Hides the button on the viewer's own profile. A signed-out viewer is `null`, which equals no
  // id, and so still sees it.
  if (viewerId === personId) return null;

  // Serves both "Follow" and "Following": the wanted direction is not passed to `followHost`.
  const toggle = () =>
    viewerId ? void followHost(personId, viewerId) : void openSignIn(`Sign in to follow @${name}.`);
  return (
    <Button
      kind={follows ? 'smallDone' : 'small'}
      icon={follows ? 'check' : 'user-plus'}
      label={follows ? 'Following' : 'Follow'}
      onPress={toggle}
    />
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
