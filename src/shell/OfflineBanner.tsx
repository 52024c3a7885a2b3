// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { useEffect, useRef, useState } from 'react';
import { AppState, StyleSheet, View } from 'react-native';
import { hasFailedSince, hasResponded, markResponse } from '../core/backend/backendClient';
import { backendReconnected, requestsRecovered } from '../core/backend/connectionSignals';
import { watchConnection } from '../device/network/networkState';
import { SIGNAL_COLORS } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { pingBackend } from './pingBackend';

const FIRST_CHECK_MS = 2000;
const CHECK_INTERVAL_MS = 15_000;
const BACK_ONLINE_MS = 2500;
const RESPONSE_POLL_MS = 1000;
/** What breaks each time is asked for no more often. */
const MIN_RECOVERY_INTERVAL_MS = 60_000;

/** Says when the backend can't be reached, and when it is there again. */
function useConnection() {
  const [offline, setOffline] = useState(false);
  const [back, setBack] = useState(false);
  const wasOffline = useRef(false);
  useEffect(() => {
    let isUnmounted = false;
    let checkInterval: ReturnType<typeof setInterval> | undefined;
    let bannerTimer: ReturnType<typeof setTimeout> | undefined;
    let responsePoll: ReturnType<typeof setInterval> | undefined;
    let recoveredAt = Date.now();
    let nextRecoveryAt = 0;
    // Each page at its own next look: after a break for all they don't ask at the same moment.
    const recover = () => {
      if (!hasFailedSince(recoveredAt) || Date.now() < nextRecoveryAt) return;
      recoveredAt = Date.now();
      nextRecoveryAt = recoveredAt + MIN_RECOVERY_INTERVAL_MS;
      requestsRecovered.emit();
    };
    const update = (reachable: boolean) => {
      if (wasOffline.current && reachable) {
        setBack(true);
        backendReconnected.emit();
        clearTimeout(bannerTimer);
        bannerTimer = setTimeout(() => setBack(false), BACK_ONLINE_MS);
      } else if (reachable) recover();
      wasOffline.current = !reachable;
      setOffline(!reachable);
      clearInterval(responsePoll);
      if (reachable) return;
      const since = Date.now();
      responsePoll = setInterval(() => hasResponded(since) && update(true), RESPONSE_POLL_MS);
    };
    // On a slow line the ping may come too late while all else is answered.
    const check = async () => {
      const since = Date.now();
      // Where a phone doubts its line, nothing else may be asked for a while.
      const hasPinged = await pingBackend();
      if (hasPinged) markResponse();
      const reachable = hasPinged || hasResponded(since);
      if (!isUnmounted) update(reachable);
    };
    const firstCheck = setTimeout(() => {
      // It may have lain behind the app lock, and the connection be back.
      if (wasOffline.current || !hasResponded()) void check();
      // Nobody reads the strip of a page in the background.
      checkInterval = setInterval(
        () => AppState.currentState !== 'background' && void check(),
        CHECK_INTERVAL_MS,
      );
    }, FIRST_CHECK_MS);
    // The device often knows first that the strip says what is no longer so, at times a moment before it is true.
    let recheckTimer: ReturnType<typeof setTimeout> | undefined;
    const stopWatching = watchConnection((isConnected) => {
      const compare = () => {
        if (isConnected === wasOffline.current) void check();
      };
      compare();
      clearTimeout(recheckTimer);
      recheckTimer = setTimeout(compare, FIRST_CHECK_MS);
    });
    return () => {
      isUnmounted = true;
      stopWatching();
      clearTimeout(recheckTimer);
      clearTimeout(firstCheck);
      clearInterval(checkInterval);
      clearInterval(responsePoll);
      clearTimeout(bannerTimer);
      setBack(false);
    };
  }, []);
  return offline ? 'offline' : back ? 'back' : null;
}

const BANNERS = {
  offline: { color: SIGNAL_COLORS.dangerSolid, icon: 'wifi-off', text: 'No internet connection' },
  back: { color: SIGNAL_COLORS.backOnline, icon: 'wifi', text: 'Back online' },
};

/** A strip that pushes the screen above it: no button lies under it. */
export function OfflineBanner() {
  const state = useConnection();
  if (!state) return null;
  const { color, icon, text } = BANNERS[state];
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
