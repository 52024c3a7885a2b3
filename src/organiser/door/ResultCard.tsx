/*
 * Draws a check-in result as a card over the lower part of its parent, with the icon across its
 * top edge, then the guest, the message and one button. What it shows derives from the verdict
 * passed in, and the button only calls onDismiss, so the owner decides when the card goes. The
 * layout adapts to low windows and the system inset, and the entry animation is left out under
 * reduced motion.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { alpha, RADIUS, SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { animationStyle } from '../../ui/motion/animationStyle';
import { MotionView } from '../../ui/motion/MotionView';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { useWindow } from '../../ui/useWindow';
import { VerdictIcon, verdictColorsOf } from './VerdictIcon';
import type { CheckInVerdict } from './verdict';

const ICON_SIZE = 168;
/**
 * Ring of card background around the icon. The full sign is 168 + 2 * 12 = 192 wide; its corner
 * radius of 168 is more than half of that, so it stays a circle.
 */
const ICON_MARGIN = 12;
/**
 * Grows slightly past full size at 60% of the time, 210 ms in, then settles at scale 1.
 */
const ENTER_ANIMATION = animationStyle({
  frames: {
    from: { opacity: 0, transform: [{ scale: 0.8 }] },
    '60%': { opacity: 1, transform: [{ scale: 1.03 }] },
    to: { opacity: 1, transform: [{ scale: 1 }] },
  },
  animationDuration: 350,
});

/**
 * Steps the size down for longer names: 10 characters give 38, 14 give 31, and 15 or more give 26.
 * The added @ isn't counted.
 */
const nameFontSize = (name: string) => (name.length < 11 ? 38 : name.length < 15 ? 31 : 26);

interface ResultCardProps {
  result: CheckInVerdict;
  onDismiss: () => void;
}

/** Check-in result, readable at arm's length. */
export function ResultCard({ result, onDismiss }: ResultCardProps) {
  // Small phones: a smaller icon leaves room for the text.
  const iconSize = useWindow().isLow ? ICON_SIZE * 0.6 : ICON_SIZE;
  // Keep the button clear of the system navigation bar.
  const bottomPadding = Math.max(useSafeAreaInsets().bottom + SPACING.xs, SPACING.lg);
  const { ok, isOpen, msg, username, avatar, tier } = result;
  const { color, border, background } = verdictColorsOf(result);
  const button = useRef<ViewInstance>(null);
  const reducedMotion = useReducedMotion();
  // Runs once per mount. When the offline verdict is replaced by the final one, the card stays
  // mounted and the focus isn't moved again.
  useEffect(() => button.current?.focus(), []);
  // 38 also serves the fallback words "Checked In" and "Denied". While the verdict is open neither
  // is shown, as nothing has been decided yet.
  const size = username ? nameFontSize(username) : 38;
  // Bottom padding beyond SPACING.lg is matched by an equal negative top margin, so a tall
  // navigation bar makes the card grow upwards instead of squeezing its contents.
  return (
    <MotionView
      role="alert"
      style={[
        styles.card,
        {
          backgroundColor: background,
          borderColor: border,
          paddingBottom: bottomPadding,
          marginTop: SPACING.lg - bottomPadding,
        },
        !reducedMotion && ENTER_ANIMATION,
      ]}
    >
      <View style={[styles.sign, { backgroundColor: background, marginTop: -iconSize / 2 }]}>
        <VerdictIcon verdict={result} size={iconSize} />
      </View>
      <View style={styles.words}>
        <View style={styles.who}>
          {!!username && <Avatar name={username} url={avatar} size={80} />}
          {!isOpen && (
            <Text style={[styles.name, { fontSize: size, lineHeight: size + 6 }]}>
              {username ? `@${username}` : ok ? 'Checked In' : 'Denied'}
            </Text>
          )}
        </View>
        <Text center style={styles.sentence}>
          {msg}
        </Text>
        {tier && <Pill icon="star" label={tier} />}
      </View>
      <Button
        ref={button}
        wide
        kind={ok ? 'primary' : 'secondary'}
        color={color}
        label={ok ? 'Scan Next' : 'Try Again'}
        onPress={onDismiss}
        style={[styles.button, !ok && { borderWidth: 1.5, borderColor: alpha(border, 0.6) }]}
      />
    </MotionView>
  );
}

const styles = StyleSheet.create({
  card: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: '31%',
    bottom: 0,
    borderTopLeftRadius: RADIUS.modal,
    borderTopRightRadius: RADIUS.modal,
    borderTopWidth: 2,
    paddingHorizontal: SPACING.lg,
  },
  sign: { alignSelf: 'center', padding: ICON_MARGIN, borderRadius: ICON_SIZE },
  words: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACING.md },
  who: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
  },
  name: { fontWeight: '900', letterSpacing: -0.5, flexShrink: 1, minWidth: 0 },
  sentence: { fontSize: 21, lineHeight: 27, fontWeight: '700' },
  button: { minHeight: 56 },
});
