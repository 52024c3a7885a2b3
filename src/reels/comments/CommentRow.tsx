import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { shortCount } from '../../core/text/shortCount';
import { formatAge } from '../../core/time/ago';
import type { ReelComment } from '../../data/reels/reelComments';
import { openProfile } from '../../shell/screens';
import { SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { AVATAR_COLORS } from '../page/ReelText';

interface CommentRowProps {
  comment: ReelComment;
  /** Undefined for signed-out users. */
  onLike?: (comment: ReelComment) => void;
  onMenu: (comment: ReelComment) => void;
}

export const CommentRow = memo(({ comment, onLike, onMenu }: CommentRowProps) => {
  const colors = useColors();
  const now = useMinute().getTime();
  const { body, created_at, is_liked, like_count, profiles } = comment;
  const name = profiles?.username || 'Raroz';
  const open = profiles?.identity_mode === 'public' ? () => openProfile(profiles.id, profiles) : undefined;
  const heart = is_liked ? colors.ink('#f43f5e') : 'muted';
  return (
    <View role="article" aria-label={`Comment of ${name}`} style={styles.row}>
      <Avatar
        name={profiles?.username}
        url={profiles?.avatar_url}
        size={36}
        palette={AVATAR_COLORS}
        onPress={open}
        accessibilityLabel={open && `Open ${name}`}
      />
      <PressableScale
        accessibilityLabel={`More about the comment of ${name}`}
        scaleTo={0.99}
        onPress={() => onMenu(comment)}
        style={styles.words}
      >
        <Text variant="label" color={open ? 'primaryInk' : 'muted'} numberOfLines={1}>
          @{name} <Text variant="caption">{formatAge(created_at, now)}</Text>
        </Text>
        <Text variant="cardBody" style={styles.body}>
          {body}
        </Text>
      </PressableScale>
      {onLike ? (
        <PressableScale
          accessibilityLabel={`Like, ${like_count}`}
          aria-pressed={is_liked}
          onPress={() => onLike(comment)}
          style={styles.like}
        >
          <Icon material name={is_liked ? 'heart' : 'heart-outline'} size={18} color={heart} />
          {like_count > 0 && (
            <Text variant="small" color={heart}>
              {shortCount(like_count)}
            </Text>
          )}
        </PressableScale>
      ) : (
        like_count > 0 && (
          <Text variant="small" style={styles.count}>
            {shortCount(like_count)} {like_count === 1 ? 'like' : 'likes'}
          </Text>
        )
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm, paddingVertical: SPACING.sm },
  words: { flex: 1, minWidth: 0 },
  body: { wordWrap: 'break-word' } as object,
  like: { width: 44, minHeight: 44, alignItems: 'center' },
  count: { alignSelf: 'center' },
});
