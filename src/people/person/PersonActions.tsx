import { StyleSheet, View } from 'react-native';
import { toggleFollowHost } from '../../eventkit/eventActions';
import { openConversation } from '../../shell/screens';
import { BREAKPOINT, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Skeleton } from '../../ui/Skeleton';
import { useWindow } from '../../ui/useWindow';
import { UnblockButton } from './UnblockButton';
import type { PersonProfile } from './usePersonProfile';

interface Props {
  userId: string;
  person: PersonProfile;
}

/** Follow and message buttons, not shown on the own profile. Signed-out users are asked to sign in. */
export function PersonActions({ userId, person }: Props) {
  const hasIcons = useWindow().width >= BREAKPOINT.small;
  const { viewerId, isOwn, isGhost, follows, isMutual, isBlocked, partner } = person;
  if (isOwn) return null;

  const follow = (
    <Button
      kind={follows ? 'smallOutline' : 'small'}
      icon={hasIcons ? (follows ? 'user-check' : 'user-plus') : undefined}
      label={isMutual ? 'Mutual' : follows ? 'Following' : 'Follow'}
      onPress={() => void toggleFollowHost(userId, viewerId)}
      style={styles.button}
    />
  );
  if (!viewerId) return person.isRead && !isGhost && <View style={styles.row}>{follow}</View>;
  if (isBlocked)
    return (
      <View style={styles.row}>
        <UnblockButton userId={userId} name={person.person?.username} />
      </View>
    );

  const write = ({ username = '', avatar_url, is_online, last_seen }: typeof partner & object) =>
    openConversation({ id: userId, username, avatar_url, is_online, last_seen });
  return (
    <View style={styles.row}>
      {/* An alias can't be followed, so people in ghost mode have the follow button only if the user already follows them. */}
      {!person.isFollowStateKnown && person.isFollowStateLoading && (
        <Skeleton width={92} height={40} radius={20} />
      )}
      {person.isFollowStateKnown && (follows || (!isGhost && !!person.person)) && follow}
      {partner && (
        <Button
          kind="smallQuiet"
          icon={hasIcons ? 'message-circle' : undefined}
          label="Message"
          onPress={() => write(partner)}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    alignItems: 'center',
    gap: SPACING.sm,
    flexShrink: 1,
    // Keeps the buttons below the cover, even if they wrap.
    marginTop: 54,
  },
  button: { minHeight: 40, borderRadius: 20, paddingHorizontal: ROW_GAP },
});
