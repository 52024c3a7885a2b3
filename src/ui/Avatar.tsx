// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { thumb } from '../core/text/thumb';
import { onReconnect } from '../device/network/connection';
import { useColors } from '../theme';
import { Icon } from './Icon';
import { avatarColorOf, initialOf } from './letterAvatar';
import { Picture } from './media/Picture';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

const BADGE_SIZE = 22;
/** URLs of pictures that were loaded before. They render without showing the initial first. */
const loadedUrls = new Set<string>();

export type AvatarProps = {
  name?: string | null;
  /** URL of the original picture. A matching size is loaded. */
  url?: string | null;
  /**
   * Diameter: 20 or 28 in stacks, 28 for replies, 36 in rows, 40 on cards, 44 for organisers, 52 in chats, 54
   * for stories, 84 on profiles.
   */
  size?: number;
  palette?: readonly string[];
  /** Shown instead of an initial if there is no name. */
  fallback?: string;
  /** Replaces the background colour derived from the name. */
  color?: string;
  /** Ring around the picture: `true` for the primary colour, "seen" for grey, or any colour. */
  ring?: boolean | 'seen' | (string & {});
  online?: boolean;
  /**
   * Icon of a notification: a small badge at the lower right, or the whole circle if there is no person to
   * show.
   */
  badge?: { icon: string; color: string; material?: boolean };
  /** Background colour behind the avatar, used as border of the badge. */
  background?: string;
  onPress?: () => void;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
};

export function Avatar({
  name,
  url,
  size = 40,
  palette,
  fallback,
  color,
  ring,
  online,
  badge,
  background,
  onPress,
  accessibilityLabel,
  style,
}: AvatarProps) {
  const colors = useColors();
  const [failed, setFailed] = useState<string | null>(null);
  useEffect(() => {
    if (failed) return onReconnect(() => setFailed(null));
  }, [failed]);
  const source = url && url !== failed ? (size > 56 ? thumb.avatarLg(url) : thumb.avatar(url)) : null;
  const [loaded, setLoaded] = useState<string | null>(null);
  const isLoaded = !!source && (source === loaded || loadedUrls.has(source));
  const isBadgeOnly = !!badge && !source && !name;
  const borderColor = background ?? colors.background;
  const ringGap = ring ? (size >= 84 ? 3 : 2) : 0;
  const dot = Math.min(16, Math.max(10, Math.round(size * 0.26)));
  const round = { width: size, height: size, borderRadius: size / 2 };
  const frame = size + ringGap * 4;
  /** Returns the offset from the corner that centres a badge of this size on the circle's edge. */
  const onCircle = (circleSize: number) => frame * 0.146 - circleSize / 2;
  const inset = onCircle(dot + 4);

  const letter = (
    <Text
      color="#ffffff"
      allowFontScaling={false}
      style={{ fontSize: size * 0.4, lineHeight: size * 0.5, fontWeight: '800' }}
    >
      {initialOf(name, fallback)}
    </Text>
  );
  const content = (
    <>
      <View
        style={
          ring && {
            padding: ringGap,
            borderWidth: ringGap,
            borderRadius: frame / 2,
            borderColor: ring === true ? colors.primary : ring === 'seen' ? colors.fillStrong : ring,
          }
        }
      >
        {source ? (
          <View
            style={[
              round,
              styles.letter,
              { backgroundColor: isLoaded ? colors.fill : (color ?? avatarColorOf(name, palette)) },
            ]}
          >
            {!isLoaded && letter}
            <Picture
              source={{ uri: source }}
              style={[StyleSheet.absoluteFill, round]}
              contentFit="cover"
              cachePolicy="disk"
              recyclingKey={source}
              transition={120}
              onLoad={() => {
                loadedUrls.add(source);
                setLoaded(source);
              }}
              onError={() => setFailed(url ?? null)}
            />
          </View>
        ) : isBadgeOnly ? (
          <View style={[round, styles.letter, { backgroundColor: colors.soft(badge.color) }]}>
            <Icon
              name={badge.icon}
              material={badge.material}
              size={size * 0.45}
              color={colors.softInk(badge.color)}
            />
          </View>
        ) : (
          <View style={[round, styles.letter, { backgroundColor: color ?? avatarColorOf(name, palette) }]}>
            {letter}
          </View>
        )}
      </View>
      {online && !badge && (
        <View
          style={[
            styles.corner,
            {
              width: dot + 4,
              height: dot + 4,
              borderRadius: dot,
              right: inset,
              bottom: inset,
              borderColor,
              backgroundColor: colors.success,
            },
          ]}
        />
      )}
      {badge && !isBadgeOnly && (
        <View
          style={[
            styles.corner,
            styles.sign,
            {
              right: onCircle(BADGE_SIZE),
              bottom: onCircle(BADGE_SIZE),
              borderColor,
              backgroundColor: badge.color,
            },
          ]}
        >
          <Icon name={badge.icon} material={badge.material} size={12} color={colors.on(badge.color)} />
        </View>
      )}
    </>
  );

  if (!onPress) {
    return (
      <View
        style={[{ width: frame, height: frame }, style]}
        aria-hidden={!accessibilityLabel || undefined}
        role={accessibilityLabel ? 'img' : undefined}
        aria-label={accessibilityLabel}
      >
        {content}
      </View>
    );
  }
  return (
    <PressableScale
      accessibilityLabel={accessibilityLabel ?? `Open ${name ?? 'profile'}`}
      onPress={onPress}
      hitSlop={Math.max(0, (44 - frame) / 2)}
      style={[{ width: frame, height: frame, borderRadius: frame / 2 }, style]}
    >
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  letter: { alignItems: 'center', justifyContent: 'center' },
  corner: { position: 'absolute', borderWidth: 2 },
  sign: {
    width: BADGE_SIZE,
    height: BADGE_SIZE,
    borderRadius: BADGE_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
