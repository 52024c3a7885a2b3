/*
 * Turns a ranked list of up to three places into columns that stand on a shared bottom line. The
 * display order picks places by rank, so the rank index, not the screen position, decides the
 * avatar size, the crown and the extra height. Each column is one pressable whose avatar overlaps
 * the pedestal beneath it; the overlap computed per column feeds both the pedestal's negative
 * margin and its top padding. Theme colours, reduced motion and app activity are read once per
 * render and shared by the columns.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, SPACING, useColors } from '../../theme';
import { Avatar, type AvatarProps } from '../Avatar';
import { gradient } from '../gradient';
import { animationStyle } from '../motion/animationStyle';
import { alternatingLoop } from '../motion/loop';
import { MotionView } from '../motion/MotionView';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';
import { useIsAppActive } from '../useIsAppActive';
import { useReducedMotion } from '../useReducedMotion';

interface PodiumPlace {
  /**
   * React key of the column, so it must be unique among the places. A person who changes rank
   * keeps the same mounted column.
   */
  key: string;
  name: string;
  /**
   * Size and ring are left out because the podium sets them itself from the rank and `color`.
   */
  avatar: Pick<AvatarProps, 'name' | 'url' | 'palette' | 'fallback'>;
  /** Colour of the ring and badge. */
  color: string;
  /**
   * Printed as given on the avatar's lower edge; it isn't derived from the position in `places`.
   */
  badge: string;
  isOwn?: boolean;
  /** Content next to the name. */
  mark?: ReactNode;
  /** Screen reader label of the whole place. */
  label: string;
  onPress: () => void;
  /** Content below the name. */
  children: ReactNode;
}

interface PodiumProps {
  /** Up to three people, in ranking order. */
  places: readonly PodiumPlace[];
  /** Avatar sizes of the winner and of the others. */
  sizes?: readonly [number, number];
  /** An emoji above the winner, whose avatar then bobs. */
  crown?: string;
}

/** Display order from left to right: the winner is in the middle. */
const DISPLAY_ORDER = [1, 0, 2];
/**
 * How much taller the winner's pedestal is than the others when their contents are equally high.
 */
const WINNER_EXTRA_HEIGHT = 16;
/**
 * Lifts the avatar, crown and badge together by 6 pixels; the pedestal stays put because it is
 * outside the animated view.
 */
const BOB_ANIMATION = animationStyle({
  frames: { from: { transform: [{ translateY: 0 }] }, to: { transform: [{ translateY: -6 }] } },
  animationDuration: 1200,
  ...alternatingLoop,
});

/** The first three people of a ranking, on pedestals. */
export function Podium({ places, sizes = [88, 72], crown }: PodiumProps) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  // The bob style is attached only while the app is active, so nothing moves in the background.
  const isInFront = useIsAppActive();
  const pedestal = gradient(`linear-gradient(180deg, ${colors.fillStrong}, ${alpha(colors.text, 0.02)})`);
  return (
    <View role="list" aria-label="Podium" style={[styles.row, { borderBottomColor: colors.line }]}>
      {DISPLAY_ORDER.filter((index) => places[index]).map((index) => {
        // Missing places were filtered out before, so this lookup is defined. With two people the
        // order is 1, 0 and the winner stands at the right.
        const { key, name, avatar, color, badge, isOwn, mark, label, onPress, children } = places[index];
        const isFirst = index === 0;
        const size = sizes[isFirst ? 0 : 1];
        // Pulls the pedestal up behind the avatar to 6 pixels above its centre: 50 for size 88, 42
        // for size 72. Those 8 pixels already raise the winner's pedestal, so its bottom padding
        // adds only 16 - 8 = 8.
        const avatarOverlap = size / 2 + 6;
        return (
          <View key={key} role="listitem" style={[styles.column, isFirst && styles.first]}>
            <PressableScale accessibilityLabel={label} onPress={onPress} scaleTo={0.98} style={styles.place}>
              <MotionView
                style={[styles.person, isFirst && !!crown && !reducedMotion && isInFront && BOB_ANIMATION]}
              >
                {isFirst && !!crown && (
                  <Text aria-hidden style={styles.crown}>
                    {crown}
                  </Text>
                )}
                <Avatar {...avatar} size={size} ring={color} />
                <View style={[styles.badge, { backgroundColor: color }]}>
                  <Text variant="label" color={colors.on(color)} style={styles.number}>
                    {badge}
                  </Text>
                </View>
              </MotionView>
              <View
                style={[
                  styles.pedestal,
                  pedestal,
                  {
                    borderColor: colors.line,
                    marginTop: -avatarOverlap,
                    paddingTop: avatarOverlap + SPACING.md,
                    // The larger avatar already makes the pedestal higher.
                    paddingBottom:
                      SPACING.lg + (isFirst ? WINNER_EXTRA_HEIGHT - (sizes[0] - sizes[1]) / 2 : 0),
                  },
                ]}
              >
                <View style={styles.name}>
                  <Text
                    variant="row"
                    color={isOwn ? 'primaryInk' : 'text'}
                    center
                    numberOfLines={1}
                    style={styles.words}
                  >
                    {name}
                  </Text>
                  {mark}
                </View>
                {children}
              </View>
            </PressableScale>
          </View>
        );
      })}
    </View>
  );
}

/**
 * `flex-end` lines up the pedestals at the bottom, where the row's border closes their open lower
 * edge. `person` needs its `zIndex`, or the pedestal, drawn later, would cover the avatar.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderBottomWidth: 1,
  },
  name: { flexDirection: 'row', alignItems: 'center', gap: 4, maxWidth: '100%' },
  words: { flexShrink: 1 },
  column: { flex: 1, minWidth: 0, maxWidth: 200 },
  first: { flex: 1.14 },
  place: { alignItems: 'center' },
  person: { zIndex: 1, alignItems: 'center' },
  crown: { fontSize: 30, lineHeight: 34 },
  badge: {
    position: 'absolute',
    bottom: -8,
    minWidth: 28,
    alignItems: 'center',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 11,
  },
  number: { letterSpacing: 0, fontWeight: '900' },
  pedestal: {
    alignSelf: 'stretch',
    alignItems: 'center',
    gap: SPACING.xs,
    paddingHorizontal: SPACING.xs,
    borderTopLeftRadius: 18,
    borderTopRightRadius: 18,
    borderWidth: 1,
    borderBottomWidth: 0,
  },
});
