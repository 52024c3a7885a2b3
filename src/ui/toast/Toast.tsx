// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ToastType } from '../../core/toast';
import { useIsAppVisible } from '../../device/useIsAppVisible';
import { alpha, COLUMN_WIDTH, RADIUS, SIGNAL_COLORS, useColors } from '../../theme';
import { Icon } from '../Icon';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';
import { announce } from './announce';
import { TOAST_EXIT_MS, ToastMotion } from './ToastMotion';
import type { ToastRecord } from './toastQueue';

const TOAST_STYLES: Record<ToastType, { icon: string; color: string }> = {
  success: { icon: 'check-circle', color: SIGNAL_COLORS.success },
  error: { icon: 'alert-triangle', color: SIGNAL_COLORS.danger },
  info: { icon: 'info', color: SIGNAL_COLORS.info },
  vibe: { icon: 'zap', color: SIGNAL_COLORS.vibe },
  warning: { icon: 'alert-circle', color: SIGNAL_COLORS.warning },
};

/** Minimum display time, even if the user touches the screen. */
const MIN_VISIBLE_MS = 800;

interface ToastProps extends ToastRecord {
  /** Number of touches outside the toast. A new one dismisses it, unless it is an error or warning. */
  touches: number;
  onDone: () => void;
}

/** A toast. Touches pass through it, except on the close button. */
export function Toast({ message, type, duration, touches, onDone }: ToastProps) {
  const colors = useColors();
  const { icon, color } = Object.hasOwn(TOAST_STYLES, type)
    ? TOAST_STYLES[type as ToastType]
    : TOAST_STYLES.info;
  const isVisible = useIsAppVisible();
  const [leaving, setLeaving] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const leave = () => {
    if (leaving) return;
    clearTimeout(timer.current);
    setLeaving(true);
    setTimeout(onDone, TOAST_EXIT_MS);
  };

  const urgent = type === 'error' || type === 'warning';
  const [first] = useState(() => ({ at: Date.now(), touches }));
  const dismissEarly = useEffectEvent(() => {
    if (leaving || urgent) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(leave, first.at + MIN_VISIBLE_MS - Date.now());
  });
  useEffect(() => {
    if (touches !== first.touches) dismissEarly();
  }, [touches]);

  useEffect(() => {
    announce(message);
  }, []);
  // The time starts when the user can see the toast, not in a background tab.
  useEffect(() => {
    if (isVisible) timer.current = setTimeout(leave, duration);
    return () => clearTimeout(timer.current);
  }, [isVisible]);

  return (
    <ToastMotion
      leaving={leaving}
      style={[
        styles.toast,
        { backgroundColor: colors.surface, borderLeftColor: color, shadowOpacity: colors.dark ? 0.45 : 0.2 },
      ]}
    >
      <View pointerEvents="none" style={styles.content}>
        <View style={[styles.disc, { backgroundColor: alpha(color, 0.12) }]}>
          <Icon name={icon} size={16} color={colors.softInk(color)} />
        </View>
        <Text
          role={urgent ? 'alert' : 'status'}
          accessibilityLiveRegion={urgent ? 'assertive' : 'polite'}
          variant="caption"
          color="text"
          style={styles.message}
        >
          {message}
        </Text>
      </View>
      <PressableScale
        accessibilityLabel="Dismiss"
        haptic=""
        onPress={leave}
        hitSlop={10}
        style={styles.close}
      >
        <Icon name="x" size={15} color="muted" />
      </PressableScale>
    </ToastMotion>
  );
}

const styles = StyleSheet.create({
  toast: {
    maxWidth: COLUMN_WIDTH.sheet,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderLeftWidth: 3,
    borderRadius: RADIUS.input,
    shadowColor: '#000',
    shadowOffset: { width: 0, height: 8 },
    shadowRadius: 20,
    elevation: 12,
  },
  content: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: { width: 30, height: 30, borderRadius: 15, alignItems: 'center', justifyContent: 'center' },
  message: { flexShrink: 1, minWidth: 0, fontWeight: '600' },
  close: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
});
