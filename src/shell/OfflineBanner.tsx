import { useEffect, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SIGNAL, Z_INDEX } from '../theme';
import { Icon } from '../ui/Icon';
import { MotionView } from '../ui/motion/MotionView';
import { useGlide } from '../ui/motion/useGlide';
import { Text } from '../ui/Text';
import { pingBackend } from './pingBackend';

const FIRST_MS = 2000;
const EVERY_MS = 15_000;
const BACK_MS = 2500;

/** Says when the backend can't be reached, and when it is there again. */
function useConnection() {
  const [offline, setOffline] = useState(false);
  const [back, setBack] = useState(false);
  const wasOffline = useRef(false);
  useEffect(() => {
    let gone = false;
    let every: ReturnType<typeof setInterval> | undefined;
    let ending: ReturnType<typeof setTimeout> | undefined;
    const check = async () => {
      const reachable = await pingBackend();
      if (gone) return;
      if (wasOffline.current && reachable) {
        setBack(true);
        clearTimeout(ending);
        ending = setTimeout(() => setBack(false), BACK_MS);
      }
      wasOffline.current = !reachable;
      setOffline(!reachable);
    };
    const first = setTimeout(() => {
      void check();
      every = setInterval(check, EVERY_MS);
    }, FIRST_MS);
    return () => {
      gone = true;
      clearTimeout(first);
      clearInterval(every);
      clearTimeout(ending);
    };
  }, []);
  return offline ? 'offline' : back ? 'back' : null;
}

const LOOKS = {
  offline: { color: SIGNAL.dangerSolid, icon: 'wifi-off', text: 'No internet connection' },
  back: { color: SIGNAL.backOnline, icon: 'wifi', text: 'Back online' },
};

export function OfflineBanner() {
  const state = useConnection();
  const { top } = useSafeAreaInsets();
  const height = top + 10 + 18 + 10;
  // The words stay while the strip slides out.
  const [shown, setShown] = useState<'offline' | 'back'>('offline');
  if (state && state !== shown) setShown(state);
  const slide = useGlide(state ? 0 : -height, 'y');
  const { color, icon, text } = LOOKS[shown];
  return (
    <MotionView
      role="alert"
      accessibilityLiveRegion="assertive"
      aria-hidden={!state}
      style={[styles.strip, { height, paddingTop: top, backgroundColor: color }, slide]}
    >
      {!!state && (
        <>
          <Icon name={icon} size={16} color="#ffffff" />
          <Text variant="label" color="#ffffff">
            {text}
          </Text>
        </>
      )}
    </MotionView>
  );
}

const styles = StyleSheet.create({
  strip: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    zIndex: Z_INDEX.modal - 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    pointerEvents: 'none',
  },
});
