import { StyleSheet, View } from 'react-native';
import { feature } from '../../core/settings/features';
import { groupThousands } from '../../core/text/numbers';
import { useRead } from '../../data/kit/useRead';
import { BlockManager } from '../../data/people/blockManager';
import { floorScore } from '../../data/people/ranks';
import { eventStore } from '../../eventkit/eventStore';
import { useContinueAfterSignIn } from '../../eventkit/useContinueAfterSignIn';
import { openConversation, openProfile, openScreen, type Person } from '../../shell/screens';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useIsTextLarge } from '../../ui/useIsTextLarge';
import type { EventPageProps } from '../useEventPage';

/** Shows the organiser with buttons to follow, message and send a gift. */
export function OrganiserRow({ page }: EventPageProps) {
  const colors = useColors();
  const isLarge = useIsTextLarge();
  const { event, userId, rights, viewerStatus } = page;
  const host = event.profiles;
  const name = host?.username;
  const organiserName = name || 'organizer';
  /** The viewer isn't allowed to see this profile, so it can't be opened or followed. */
  const isHidden = host === null;
  // Tell users that they have blocked this organiser: they may have opened a link from a friend.
  const blocker = isHidden ? userId : null;
  const { value: isBlocked } = useRead(
    `${blocker} ${event.author_id}`,
    async () => !!blocker && !!event.author_id && BlockManager.isBlocked(blocker, event.author_id),
  );
  const afterSignIn = useContinueAfterSignIn(userId, async (isFromTap) => {
    if (!isFromTap) return;
    // After signing in, the user may turn out to follow the organiser already. Another tap would unfollow.
    await page.refresh();
    if (event.author_id && !eventStore.isFollowing(event.author_id)) page.follow();
  });
  const follow = () => {
    if (!userId) afterSignIn.tap();
    page.follow();
  };
  const open = () => void openProfile(event.author_id, host ?? undefined);
  const person = host && ({ ...host, id: event.author_id } as Person);
  const canWrite = !!userId && !rights.isOrganiser && !!person;
  return (
    <View style={[styles.row, isLarge && styles.close]}>
      <PressableScale
        accessibilityLabel={`View ${organiserName}'s profile`}
        disabled={!event.author_id || isHidden}
        onPress={open}
        scaleTo={0.98}
        style={styles.host}
      >
        <View>
          <Avatar name={name} url={host?.avatar_url} size={36} />
          {host?.is_verified && (
            <View style={[styles.tick, { backgroundColor: colors.background }]}>
              <Icon name="check-decagram" material size={15} color="primaryInk" />
            </View>
          )}
        </View>
        <View style={styles.text}>
          <Text variant="row" numberOfLines={2} style={styles.name}>
            {name || (isBlocked ? 'Somebody you blocked' : 'Unknown Organizer')}
          </Text>
          {!!host?.vibe_score && (
            <View style={styles.score}>
              <Icon name="zap" size={13} color="primaryInk" />
              <Text variant="caption" style={styles.figure}>
                {groupThousands(floorScore(host.vibe_score))}
              </Text>
            </View>
          )}
        </View>
      </PressableScale>
      {!rights.isOrganiser && !!event.author_id && !isHidden && (
        <Button
          kind={viewerStatus.isFollowing ? 'smallQuiet' : 'smallSoft'}
          label={viewerStatus.isFollowing ? 'Following' : 'Follow'}
          accessibilityLabel={`${viewerStatus.isFollowing ? 'Following, unfollow' : 'Follow'} ${organiserName}`}
          onPress={follow}
        />
      )}
      {canWrite && (
        <IconButton
          icon="message-circle"
          label={`Message ${organiserName}`}
          size={40}
          iconSize={18}
          onPress={() => openConversation(person)}
        />
      )}
      {canWrite && feature('gifting') && (
        <IconButton
          icon="gift"
          label={`Gift ${organiserName}`}
          size={40}
          iconSize={18}
          onPress={() => openScreen('gift', { host: person, eventId: event.id })}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  host: {
    flex: 1,
    minWidth: 112,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: 14,
  },
  close: { columnGap: SPACING.xs },
  tick: { position: 'absolute', top: -5, right: -6, borderRadius: 10, padding: 1 },
  // With large text, the score is below the name.
  text: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: SPACING.sm,
  },
  name: { flexShrink: 1 },
  score: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  figure: { fontWeight: '700', fontVariant: ['tabular-nums'] },
});
