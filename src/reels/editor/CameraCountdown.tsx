import { useEffect, useEffectEvent, useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { RECORDING_COUNTDOWN_SECONDS } from '../../device/files/recordVideo';
import { SPACING } from '../../theme';
import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { Text } from '../../ui/Text';

/** Countdown before the camera opens; a tap or the back button cancels it. */
export function CameraCountdown({ onEnd }: { onEnd: (isOver: boolean) => void }) {
  const [left, setLeft] = useState(RECORDING_COUNTDOWN_SECONDS);
  const end = useEffectEvent(() => onEnd(true));
  useBackClose(true, () => onEnd(false));
  useEffect(() => {
    const timer = setTimeout(() => (left > 1 ? setLeft(left - 1) : end()), 1000);
    return () => clearTimeout(timer);
  }, [left]);
  return (
    <OverlayPortal>
      <Pressable accessibilityLabel="Cancel the recording" onPress={() => onEnd(false)} style={styles.whole}>
        <Text role="timer" color="#ffffff" style={styles.number}>
          {left}
        </Text>
        <Text variant="over" color="#ffffff">
          RECORDING STARTING...
        </Text>
      </Pressable>
    </OverlayPortal>
  );
}

const styles = StyleSheet.create({
  whole: {
    ...(StyleSheet.absoluteFill as object),
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
    backgroundColor: 'rgba(0,0,0,0.85)',
  },
  number: { fontSize: 96, lineHeight: 104, fontWeight: '900' },
});
