/*
 * Draws the square with corner brackets that marks where a QR code belongs, in two forms: a
 * dimmed, still one with a camera icon, and a live one with a hint and a moving line. Both share
 * the frame size and corner styles. The live one takes its state from its props alone.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const FRAME_SIZE = 240;
/**
 * The line starts at top 9 and is 2 high, so a travel of 220 ends at 231, still inside the 240
 * frame. Changing FRAME_SIZE means changing this distance too.
 */
const SWEEP_ANIMATION = animationStyle({
  frames: { from: { transform: [{ translateY: 0 }] }, to: { transform: [{ translateY: 220 }] } },
  animationDuration: 1200,
  ...alternatingLoop,
});
/**
 * Each bracket sets just two border widths, so its color shows on two sides only. The negative
 * offsets lay it over the frame's own thin border.
 */
const CORNER_STYLES = [
  { top: -2, left: -2, borderTopWidth: 4, borderLeftWidth: 4, borderTopLeftRadius: 14 },
  { top: -2, right: -2, borderTopWidth: 4, borderRightWidth: 4, borderTopRightRadius: 14 },
  { bottom: -2, left: -2, borderBottomWidth: 4, borderLeftWidth: 4, borderBottomLeftRadius: 14 },
  { bottom: -2, right: -2, borderBottomWidth: 4, borderRightWidth: 4, borderBottomRightRadius: 14 },
];

interface ScanFrameProps {
  /** False while the camera starts. */
  isReady: boolean;
  /**
   * True while a ticket is being processed; its text takes precedence over the isReady ones.
   */
  scanning: boolean;
}

/**
 * The dimmed style drops the thin border, leaving only the brackets. The icon is positioned
 * absolutely, so the parent centers it on the frame instead of below it.
 */
export function InactiveScanFrame() {
  const { primary } = useColors();
  return (
    <View style={styles.empty}>
      <View style={[styles.frame, styles.dimmed]}>
        {CORNER_STYLES.map((corner, index) => (
          <View key={index} style={[styles.corner, { borderColor: primary }, corner]} />
        ))}
      </View>
      <Icon name="camera" size={34} color="muted" style={styles.icon} />
    </View>
  );
}

/** Frame that shows where to hold the QR code. */
export function ScanFrame({ isReady, scanning }: ScanFrameProps) {
  const { primary } = useColors();
  const reducedMotion = useReducedMotion();
  // The overlay fills its parent, so pointerEvents "none" lets touches through to what lies
  // beneath. The sweep needs both a ready camera and normal motion.
  return (
    <View pointerEvents="none" style={styles.area}>
      <View style={[styles.frame, { borderColor: scanning ? primary : 'rgba(255,255,255,0.3)' }]}>
        {CORNER_STYLES.map((corner, index) => (
          <View key={index} style={[styles.corner, { borderColor: primary }, corner]} />
        ))}
        {isReady && !reducedMotion && (
          <MotionView style={[styles.line, { backgroundColor: primary }, SWEEP_ANIMATION]} />
        )}
      </View>
      <Text variant="row" color="#ffffff" style={styles.words}>
        {scanning ? 'Processing...' : isReady ? 'Point at QR code' : 'Getting ready…'}
      </Text>
    </View>
  );
}

/**
 * The dark text shadow keeps the white hint readable over a bright camera picture.
 */
const styles = StyleSheet.create({
  area: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', gap: 20 },
  frame: { width: FRAME_SIZE, height: FRAME_SIZE, borderWidth: 1, borderRadius: 14 },
  empty: { flex: 1, minHeight: 0, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  dimmed: { borderWidth: 0, opacity: 0.45 },
  icon: { position: 'absolute' },
  corner: { position: 'absolute', width: 34, height: 34 },
  line: { position: 'absolute', top: 9, left: 10, right: 10, height: 2, borderRadius: 1 },
  words: { textShadowColor: 'rgba(0,0,0,0.8)', textShadowRadius: 6 },
});
