// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { groupThousands } from '../../core/text/numbers';
import { isOnline } from '../../data/people/isOnline';
import { floorScore } from '../../data/people/ranks';
import { MAX_FONT_SCALE, MAX_LIST_FONT_SCALE, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { usernameLabelOf } from './cardText';
import type { EventCardProps } from './props';

const PICTURE_COLORS = ['#0891b2', '#7c3aed', '#dc2626', '#059669', '#d97706', '#db2777'];

export type HostProps = Pick<
  EventCardProps,
  'event' | 'userId' | 'isFollowing' | 'onFollow' | 'onOpenRarozProfile'
>;

/** Returns name and username, or only one if they differ just by the "@". */
export function hostNames(username: string | null | undefined) {
  const handle = usernameLabelOf(username);
  return !username || handle === `@${username}` ? [handle] : [username, handle];
}

interface HostPictureProps extends Pick<HostProps, 'event' | 'onOpenRarozProfile'> {
  size: number;
  /** Background color, used for the border of the online indicator. */
  background: string;
  isOnPicture?: boolean;
}

/** Shows the host's picture with verified badge and online indicator. Opens their profile. */
export function HostPicture({ event, onOpenRarozProfile, size, background, isOnPicture }: HostPictureProps) {
  const colors = useColors();
  const host = event.profiles;
  const online = useNow((now) => isOnline(host, now));
  return (
    <View>
      <Avatar
        name={host?.username}
        url={host?.avatar_url}
        palette={PICTURE_COLORS}
        size={size}
        online={online}
        background={background}
        accessibilityLabel={`Open profile of ${host?.username || 'Raroz'}`}
        onPress={() => onOpenRarozProfile(host)}
      />
      {host?.is_verified && (
        <View style={styles.tick}>
          <Icon
            material
            name="check-decagram"
            size={16}
            color={isOnPicture ? colors.scrimInk(colors.primary) : 'primaryInk'}
          />
        </View>
      )}
    </View>
  );
}

interface HostScoreProps extends Pick<HostProps, 'event'> {
  color: string;
  isOnPicture?: boolean;
}

export function HostScore({ event, color, isOnPicture }: HostScoreProps) {
  const score = event.profiles?.vibe_score;
  if (!score) return null;
  return (
    <View style={styles.score} accessible role="img" aria-label={`Voru Score ${floorScore(score)}`}>
      <Icon name="zap" size={12} color={color} />
      <Text
        variant="small"
        color={color}
        maxFontSizeMultiplier={isOnPicture ? MAX_LIST_FONT_SCALE : MAX_FONT_SCALE}
      >
        {groupThousands(floorScore(score))}
      </Text>
    </View>
  );
}

/** Shows the host's name with the username, if it differs, and the score. */
export function HostNames({ event, isOnPicture }: Pick<HostScoreProps, 'event' | 'isOnPicture'>) {
  const colors = useColors();
  const [name, handle] = hostNames(event.profiles?.username);
  const color = isOnPicture ? '#ffffff' : colors.muted;
  const growth = isOnPicture ? MAX_LIST_FONT_SCALE : MAX_FONT_SCALE;
  return (
    <>
      <Text
        variant={isOnPicture ? 'label' : 'row'}
        color={isOnPicture ? color : 'text'}
        numberOfLines={1}
        maxFontSizeMultiplier={growth}
        style={styles.name}
      >
        {name}
      </Text>
      <View style={styles.below}>
        {!!handle && (
          <Text
            variant="small"
            color={color}
            numberOfLines={1}
            maxFontSizeMultiplier={growth}
            style={styles.handle}
          >
            {handle}
          </Text>
        )}
        <HostScore event={event} color={color} isOnPicture={isOnPicture} />
      </View>
    </>
  );
}

export const canFollowHost = ({ event: { profiles }, userId }: Pick<HostProps, 'event' | 'userId'>) =>
  !!userId && !!profiles?.id && profiles.id !== userId;

/** Shows a follow button on pictures, white on dark in every theme. */
export function FollowHostButton({ event, isFollowing, onFollow }: HostProps) {
  const { scrimSoft } = useColors();
  const name = event.profiles?.username || 'Raroz';
  return (
    <PressableScale
      accessibilityLabel={isFollowing ? `Following ${name}` : `Follow ${name}`}
      hitSlop={6}
      onPress={() => onFollow(event.profiles!.id!)}
      style={[styles.follow, { backgroundColor: scrimSoft }, !isFollowing && styles.open]}
    >
      <Text
        variant="label"
        color="#ffffff"
        numberOfLines={1}
        maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}
        style={styles.label}
      >
        {isFollowing ? 'Following' : '+ Follow'}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tick: { position: 'absolute', top: -5, right: -6, pointerEvents: 'none' },
  name: { letterSpacing: 0 },
  below: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  handle: { flexShrink: 1 },
  score: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  follow: {
    height: 32,
    borderRadius: 16,
    borderWidth: 1.5,
    borderColor: 'transparent',
    paddingHorizontal: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  open: { borderColor: '#ffffff' },
  label: { fontWeight: '800', letterSpacing: 0 },
});
