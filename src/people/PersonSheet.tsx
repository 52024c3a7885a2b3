import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLatest } from '../core/hooks/useLatest';
import { tell } from '../core/tell';
import { UserManager } from '../data/people/userManager';
import { type DoorProps, openSignIn } from '../shell/doors';
import { useIdentity } from '../shell/identity/useIdentity';
import { pingBackend } from '../shell/pingBackend';
import { useAuth } from '../shell/session/useAuth';
import { SPACING } from '../theme';
import { Avatar } from '../ui/Avatar';
import { Button } from '../ui/Button';
import { EmptyState } from '../ui/EmptyState';
import { ErrorState } from '../ui/ErrorState';
import { Sheet } from '../ui/overlay/Sheet';
import { SkeletonRows } from '../ui/Skeleton';
import { Text } from '../ui/Text';

type Person = NonNullable<Awaited<ReturnType<typeof UserManager.getProfile>>>;

/** A person: picture, name, bio, and whether to follow them. */
export default function PersonSheet({ userId, onClose }: DoorProps<'profile'>) {
  const { applyProfilePrivacy } = useIdentity();
  const [person, setPerson] = useState<ReturnType<typeof applyProfilePrivacy<Person>> | 'unknown'>();
  const startRead = useLatest();

  const read = async () => {
    const isLatest = startRead();
    setPerson((known) => (known === 'unknown' ? undefined : known));
    const found = await UserManager.getProfile(userId);
    const isKnown = found !== null || (await pingBackend());
    if (isLatest()) setPerson(isKnown ? applyProfilePrivacy(found, userId) : 'unknown');
  };
  const readFirst = useEffectEvent(read);
  useEffect(() => void readFirst(), [userId]);

  return (
    <Sheet maxHeight={0.9} label="Profile" onClose={onClose}>
      {person === undefined && <SkeletonRows count={1} avatar={84} />}
      {person === null && (
        <EmptyState
          icon="user-x"
          title="Nobody to see here"
          message="This profile is gone, or its owner does not want to be seen right now."
        />
      )}
      {person === 'unknown' && (
        <ErrorState
          title="This profile could not be loaded"
          message="Check your connection and try again."
          onRetry={read}
        />
      )}
      {person && person !== 'unknown' && (
        <View style={styles.page}>
          <View style={styles.head}>
            <Avatar name={person.username} url={person.avatar_url} size={84} ring />
            <FollowButton personId={userId} name={person.username} />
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

function FollowButton({ personId, name }: { personId: string; name: string }) {
  const { user } = useAuth();
  const viewerId = user?.id ?? null;
  const [follows, setFollows] = useState(false);
  useEffect(() => {
    let gone = false;
    void UserManager.isFollowing(viewerId, personId).then((found) => gone || setFollows(found));
    return () => {
      gone = true;
    };
  }, [viewerId, personId]);
  if (viewerId === personId) return null;

  const toggle = async () => {
    if (!viewerId) return void openSignIn(`Sign in to follow @${name}.`);
    const next = !follows;
    setFollows(next);
    try {
      await (next ? UserManager.follow : UserManager.unfollow)(viewerId, personId);
    } catch (error) {
      setFollows(!next);
      tell((error as Error).message, 'error');
    }
  };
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
