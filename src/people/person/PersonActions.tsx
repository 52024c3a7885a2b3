import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { blockedText, blockPerson } from '../../data/people/newBlocks';
import { followHost } from '../../eventkit/deeds';
import { hasDoor, openConversation, openReport } from '../../shell/doors';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { confirm } from '../../ui/overlay/ask';
import { Skeleton } from '../../ui/Skeleton';
import { useWindow } from '../../ui/useWindow';
import { UnblockButton } from './UnblockButton';
import type { Person } from './usePerson';

interface Props {
  userId: string;
  shown: Person;
  onClose: () => void;
}

/** Narrower windows leave the words of the main button no room beside its icon, or hardly any. */
const ROOMY = 400;
const NARROW = 375;

/** Follow, write, report, block; never on oneself. A guest who wants to follow is asked to sign in. */
export function PersonActions({ userId, shown, onClose }: Props) {
  const { width } = useWindow();
  const { viewerId, isOwn, isGhost, follows, isMutual, isBlocked } = shown;
  if (isOwn) return null;
  const { username } = shown.person ?? {};
  const { partner } = shown;

  const isNarrow = width < NARROW;
  const hasIcon = width >= ROOMY || (!follows && !isNarrow);
  const size = isNarrow ? 36 : 40;
  const follow = (
    <Button
      kind={follows ? 'smallOutline' : 'small'}
      icon={hasIcon ? (follows ? 'user-check' : 'user-plus') : undefined}
      label={isMutual ? 'Mutual' : follows ? 'Following' : 'Follow'}
      onPress={() => void followHost(userId, viewerId)}
      style={[styles.follow, !hasIcon && styles.tight]}
    />
  );
  if (!viewerId) return shown.isRead && !isGhost && <View style={styles.row}>{follow}</View>;

  const block = async () => {
    const isSure = await confirm({
      title: 'Block user',
      message: `Block @${username || 'this user'}? You won't see each other's content and they can't message you.`,
      action: 'Block',
      danger: true,
    });
    if (!isSure) return;
    if (!(await blockPerson(viewerId, userId, username))) return;
    tell(blockedText(username));
    onClose();
  };
  const write = ({ username = '', avatar_url, is_online, last_seen }: typeof partner & object) =>
    openConversation({ id: userId, username, avatar_url, is_online, last_seen });

  return (
    <View style={[styles.row, isNarrow && { gap: SPACING.xs }]}>
      {isBlocked ? (
        <UnblockButton userId={userId} name={username} />
      ) : (
        <>
          {/* Behind an alias nobody is found: whom one follows or writes to stands there by name. */}
          {!shown.isTieKnown && shown.areTiesComing && <Skeleton width={92} height={40} radius={20} />}
          {shown.isTieKnown && (follows || (!isGhost && !!shown.person)) && follow}
          {partner && hasDoor('conversation') && (
            <IconButton size={size} icon="message-circle" label="Message" onPress={() => write(partner)} />
          )}
        </>
      )}
      <IconButton size={size} icon="flag" label="Report" onPress={() => openReport('user', userId)} />
      {!isBlocked && <IconButton size={size} icon="slash" label="Block" onPress={block} />}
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
    // Below the cover, also where they take two lines.
    marginTop: 54,
  },
  follow: { minHeight: 40, borderRadius: 20 },
  tight: { paddingHorizontal: SPACING.sm, flexGrow: 1 },
});
