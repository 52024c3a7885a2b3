import { StyleSheet, View } from 'react-native';
import { animationStyle } from '../../ui/motion/animationStyle';
import { infiniteLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';

const RUN_ANIMATION = animationStyle({
  frames: {
    from: { transform: [{ translateX: '-100%' }] },
    to: { transform: [{ translateX: '250%' }] },
  },
  animationDuration: 1100,
  animationTimingFunction: 'linear',
  ...infiniteLoop,
});

/** Indeterminate progress bar at the bottom while the video loads. */
export const LoadingBar = () => (
  <View role="progressbar" aria-label="Loading" style={styles.track}>
    <MotionView style={[styles.run, RUN_ANIMATION]} />
  </View>
);

const styles = StyleSheet.create({
  track: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 2, overflow: 'hidden' },
  run: { width: '40%', height: 2, backgroundColor: 'rgba(255,255,255,0.85)' },
});
