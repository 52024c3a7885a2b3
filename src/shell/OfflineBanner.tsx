// These components render rarely or have few children, so compiled memoization would only add code to the
// initial bundle.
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
/** Minimum time between two recoveries, in case the same request fails every time. */
const MIN_RECOVERY_INTERVAL_MS = 60_000;

/** Returns "offline" while the backend can't be reached, and "back" for a moment afterwards. */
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
    // Each device recovers at its own next check, which spreads the load after a large outage.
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
    // On a slow connection the ping may time out while other requests succeed.
    const check = async () => {
      const since = Date.now();
      // Count the ping as a response. If the device wrongly reports that it is offline, the app may send no
      // other requests for a while.
      const hasPinged = await pingBackend();
      if (hasPinged) markResponse();
      const reachable = hasPinged || hasResponded(since);
      if (!isUnmounted) update(reachable);
    };
    const firstCheck = setTimeout(() => {
      // The banner may have been suspended by the app lock while the connection returned.
      if (wasOffline.current || !hasResponded()) void check();
      // Don't check while the app is in the background.
      checkInterval = setInterval(
        () => AppState.currentState !== 'background' && void check(),
        CHECK_INTERVAL_MS,
      );
    }, FIRST_CHECK_MS);
    // The device often notices a change before the next check, sometimes slightly too early. So check now and
    // again later.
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

/**
 * Shows whether the backend can be reached. Takes its own space below the screen, so that it covers no
 * buttons.
 */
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
