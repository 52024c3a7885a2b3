import { useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { alpha, RADIUS, SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { animated } from '../../ui/motion/animated';
import { MotionView } from '../../ui/motion/MotionView';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { useWindow } from '../../ui/useWindow';
import { VerdictSign, verdictColors } from './VerdictSign';
import type { CheckInVerdict } from './verdict';

const SIGN = 168;
/** Between the sign and the card's edge. */
const AIR = 12;
const RISE = animated({
  frames: {
    from: { opacity: 0, transform: [{ scale: 0.8 }] },
    '60%': { opacity: 1, transform: [{ scale: 1.03 }] },
    to: { opacity: 1, transform: [{ scale: 1 }] },
  },
  animationDuration: 350,
});

const nameSize = (name: string) => (name.length < 11 ? 38 : name.length < 15 ? 31 : 26);

interface ResultCardProps {
  result: CheckInVerdict;
  onDismiss: () => void;
}

/** Who it is and whether they come in, to be read at arm's length. */
export function ResultCard({ result, onDismiss }: ResultCardProps) {
  // On a small phone the words need the room.
  const sign = useWindow().low ? SIGN * 0.6 : SIGN;
  // Whoever reaches for the next guest must not meet the phone's own buttons.
  const foot = Math.max(useSafeAreaInsets().bottom + SPACING.xs, SPACING.lg);
  const { ok, isOpen, msg, username, avatar, tier } = result;
  const { color, line, ground } = verdictColors(result);
  const button = useRef<ViewInstance>(null);
  const isStill = useReducedMotion();
  useEffect(() => button.current?.focus(), []);
  const size = username ? nameSize(username) : 38;
  return (
    <MotionView
      role="alert"
      style={[
        styles.card,
        { backgroundColor: ground, borderColor: line, paddingBottom: foot, marginTop: SPACING.lg - foot },
        !isStill && RISE,
      ]}
    >
      <View style={[styles.sign, { backgroundColor: ground, marginTop: -sign / 2 }]}>
        <VerdictSign verdict={result} size={sign} />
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
        style={[styles.button, !ok && { borderWidth: 1.5, borderColor: alpha(line, 0.6) }]}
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
  sign: { alignSelf: 'center', padding: AIR, borderRadius: SIGN },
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
