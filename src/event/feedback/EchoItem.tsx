import { memo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { transform } from '../../core/text/writingStyles';
import type { Echo } from '../../data/events/night/echoes';
import { openProfile } from '../../shell/screens';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { StyledCharacters } from '../../ui/StyledCharacters';
import { Text } from '../../ui/Text';
import type { ECHO_RANK_BADGES } from './echoThreads';

interface EchoItemProps {
  echo: Echo;
  age: string;
  rank?: (typeof ECHO_RANK_BADGES)[number];
  likes: number;
  isLiked: boolean;
  isReply?: boolean;
  /** Name of the person this echo replies to. */
  replyingToName?: string;
  /** Set until the echo is stored. Until then, it can't be liked or replied to. */
  sending?: 'waiting' | 'failed';
  onLike: (echoId: string) => void;
  /** Undefined if the thread is closed for replies. */
  onReply?: (echoId: string, name: string) => void;
  onRetry: (echoId: string) => void;
  onMenu: (echo: Echo) => void;
}

/** Memoized, so that a like re-renders only one echo. */
export const EchoItem = memo(
  ({
    echo,
    age,
    rank,
    likes,
    isLiked,
    isReply,
    replyingToName,
    sending,
    onLike,
    onReply,
    onRetry,
    onMenu,
  }: EchoItemProps) => {
    const colors = useColors();
    const [burstCount, setBurstCount] = useState(0);
    const { id, body, profiles } = echo;
    const name = profiles?.username || 'Raroz';
    const styledBody = transform(body, profiles?.writing_style);
    const open = profiles?.identity_mode === 'public' ? () => openProfile(profiles.id, profiles) : undefined;
    const heartColor = isLiked ? colors.ink(colors.danger) : 'muted';
    return (
      <View role="article" aria-label={`Echo of ${name}`} style={[styles.echo, isReply && styles.reply]}>
        {isReply && <View style={[styles.elbow, { borderColor: colors.line }]} />}
        <Avatar
          name={profiles?.username ?? 'V'}
          url={profiles?.avatar_url}
          size={isReply ? 28 : 36}
          onPress={open}
          accessibilityLabel={open && `Open ${name}`}
        />
        <View style={styles.words}>
          <View style={styles.line}>
            <PressableScale
              accessibilityLabel={name}
              disabled={!open}
              onPress={open}
              hitSlop={12}
              style={styles.name}
            >
              <Text
                variant="label"
                color={open ? 'primaryInk' : 'muted'}
                numberOfLines={1}
                style={styles.size}
              >
                {name}
              </Text>
            </PressableScale>
            {!!replyingToName && (
              <Text variant="caption" numberOfLines={1} style={styles.name}>
                ↩ {replyingToName}
              </Text>
            )}
            {rank && (
              <View style={[styles.badge, { backgroundColor: colors.soft(rank.color) }]}>
                <Text variant="small" color={colors.softInk(rank.color)}>
                  {rank.label}
                </Text>
              </View>
            )}
            <View style={styles.space} />
            <Text variant="caption">{age}</Text>
          </View>
          <Text
            variant="cardBody"
            selectable
            accessibilityLabel={styledBody === body ? undefined : (body ?? undefined)}
            style={styles.body}
          >
            <StyledCharacters plainText={body ?? ''} styledText={styledBody} />
          </Text>
          {sending ? (
            <View style={[styles.line, styles.actions]}>
              <Text variant="label" color={sending === 'failed' ? colors.ink(colors.danger) : 'muted'}>
                {sending === 'failed' ? 'Not sent' : 'Sending…'}
              </Text>
              {sending === 'failed' && (
                <PressableScale onPress={() => onRetry(id)} style={styles.action}>
                  <Text variant="label" color="primaryInk">
                    Try again
                  </Text>
                </PressableScale>
              )}
            </View>
          ) : (
            <View style={[styles.line, styles.actions]}>
              <PressableScale
                accessibilityLabel={`Like, ${likes}`}
                aria-pressed={isLiked}
                onPress={() => {
                  if (!isLiked) setBurstCount((now) => now + 1);
                  onLike(id);
                }}
                style={styles.action}
              >
                <Icon name={isLiked ? 'heart' : 'heart-outline'} material size={17} color={heartColor} />
                <Text variant="label" color={heartColor}>
                  {shortCount(likes)}
                </Text>
                {isLiked && <GlitterBurst trigger={burstCount} size={84} />}
              </PressableScale>
              {onReply && (
                <PressableScale
                  accessibilityLabel={`Reply to ${name}`}
                  onPress={() => onReply(id, name)}
                  style={styles.action}
                >
                  <Text variant="label" color="muted">
                    Reply
                  </Text>
                </PressableScale>
              )}
              <View style={styles.space} />
              <IconButton
                kind="plain"
                icon="more-horizontal"
                label={`More about the Echo of ${name}`}
                size={32}
                iconSize={16}
                color={colors.muted}
                onPress={() => onMenu(echo)}
              />
            </View>
          )}
        </View>
      </View>
    );
  },
);

const styles = StyleSheet.create({
  echo: { flexDirection: 'row', gap: 10 },
  reply: { marginLeft: 46 },
  // Connects the profile picture above with that of the reply.
  elbow: {
    position: 'absolute',
    left: -27,
    top: -SPACING.sm,
    width: 17,
    height: 23,
    borderLeftWidth: 1,
    borderBottomWidth: 1,
    borderBottomLeftRadius: 8,
  },
  words: { flex: 1, minWidth: 0 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flexShrink: 1 },
  size: { fontSize: 14, lineHeight: 20, letterSpacing: 0 },
  badge: { borderRadius: 6, paddingHorizontal: 6, paddingVertical: 1 },
  space: { flex: 1 },
  body: { marginTop: 1, wordWrap: 'break-word' } as object,
  actions: { gap: ROW_GAP, marginLeft: -SPACING.xs },
  action: {
    minHeight: 44,
    minWidth: 44,
    paddingHorizontal: SPACING.xs,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
});
