// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { useEffect, useRef, useState } from 'react';
import { AppState, StyleSheet, View } from 'react-native';
import { backAgain, shortBreak } from '../core/backend/backAgain';
import { hasAnswered, hasBroken, noteAnswer } from '../core/backend/backendClient';
import { watchConnection } from '../device/network/networkState';
import { SIGNAL } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { pingBackend } from './pingBackend';

const FIRST_MS = 2000;
const EVERY_MS = 15_000;
const BACK_MS = 2500;
const LISTEN_MS = 1000;
/** What breaks each time is asked for no more often. */
const REST_MS = 60_000;

/** Says when the backend can't be reached, and when it is there again. */
function useConnection() {
  const [offline, setOffline] = useState(false);
  const [back, setBack] = useState(false);
  const wasOffline = useRef(false);
  useEffect(() => {
    let gone = false;
    let every: ReturnType<typeof setInterval> | undefined;
    let ending: ReturnType<typeof setTimeout> | undefined;
    let listening: ReturnType<typeof setInterval> | undefined;
    let mendedAt = Date.now();
    let restsUntil = 0;
    // Each page at its own next look: after a break for all they don't ask at the same moment.
    const mend = () => {
      if (!hasBroken(mendedAt) || Date.now() < restsUntil) return;
      mendedAt = Date.now();
      restsUntil = mendedAt + REST_MS;
      shortBreak.tell();
    };
    const settle = (reachable: boolean) => {
      if (wasOffline.current && reachable) {
        setBack(true);
        backAgain.tell();
        clearTimeout(ending);
        ending = setTimeout(() => setBack(false), BACK_MS);
      } else if (reachable) mend();
      wasOffline.current = !reachable;
      setOffline(!reachable);
      clearInterval(listening);
      if (reachable) return;
      const since = Date.now();
      listening = setInterval(() => hasAnswered(since) && settle(true), LISTEN_MS);
    };
    // On a slow line the ping may come too late while all else is answered.
    const check = async () => {
      const since = Date.now();
      // Where a phone doubts its line, nothing else may be asked for a while.
      const isThere = await pingBackend();
      if (isThere) noteAnswer();
      const reachable = isThere || hasAnswered(since);
      if (!gone) settle(reachable);
    };
    const first = setTimeout(() => {
      // It may have lain behind the app lock, and the connection be back.
      if (wasOffline.current || !hasAnswered()) void check();
      // Nobody reads the strip of a page in the background.
      every = setInterval(() => AppState.currentState !== 'background' && void check(), EVERY_MS);
    }, FIRST_MS);
    // The device often knows first that the strip says what is no longer so, at times a moment before it is true.
    let again: ReturnType<typeof setTimeout> | undefined;
    const stopWatching = watchConnection((isConnected) => {
      const compare = () => {
        if (isConnected === wasOffline.current) void check();
      };
      compare();
      clearTimeout(again);
      again = setTimeout(compare, FIRST_MS);
    });
    return () => {
      gone = true;
      stopWatching();
      clearTimeout(again);
      clearTimeout(first);
      clearInterval(every);
      clearInterval(listening);
      clearTimeout(ending);
      setBack(false);
    };
  }, []);
  return offline ? 'offline' : back ? 'back' : null;
}

const LOOKS = {
  offline: { color: SIGNAL.dangerSolid, icon: 'wifi-off', text: 'No internet connection' },
  back: { color: SIGNAL.backOnline, icon: 'wifi', text: 'Back online' },
};

/** A strip that pushes the screen above it: no button lies under it. */
export function OfflineBanner() {
  const state = useConnection();
  if (!state) return null;
  const { color, icon, text } = LOOKS[state];
  return (
    <View role="alert" accessibilityLiveRegion="assertive" style={[styles.strip, { backgroundColor: color }]}>
      <Icon name={icon} size={16} color="#ffffff" />
      <Text variant="label" color="#ffffff">
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
  },
});
