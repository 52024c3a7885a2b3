// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, COLUMN, RADIUS, SIGNAL, useRoles } from '../../theme';
import { Icon } from '../Icon';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';
import { announce } from './announce';
import type { ToastRecord, ToastType } from './queue';
import { LEAVE_MS, ToastMotion } from './ToastMotion';

const TYPES: Record<ToastType, { icon: string; color: string }> = {
  success: { icon: 'check-circle', color: SIGNAL.success },
  error: { icon: 'alert-triangle', color: SIGNAL.danger },
  info: { icon: 'info', color: SIGNAL.info },
  vibe: { icon: 'zap', color: SIGNAL.vibe },
  warning: { icon: 'alert-circle', color: SIGNAL.warning },
};

/** Long enough to be seen by somebody who is busy with something else. */
const GLANCE_MS = 800;

interface ToastProps extends ToastRecord {
  /** Grows with every touch elsewhere: it steps aside, unless something went wrong. */
  touches: number;
  onDone: () => void;
}

/** It takes no touch but on its close button: the rest goes to what lies under it. */
export function Toast({ message, type, duration, touches, onDone }: ToastProps) {
  const roles = useRoles();
  const { icon, color } = Object.hasOwn(TYPES, type) ? TYPES[type as ToastType] : TYPES.info;
  const [leaving, setLeaving] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const done = useEffectEvent(onDone);

  const leave = () => {
    if (leaving) return;
    clearTimeout(timer.current);
    setLeaving(true);
    timer.current = setTimeout(() => done(), LEAVE_MS);
  };

  const urgent = type === 'error' || type === 'warning';
  const [first] = useState(() => ({ at: Date.now(), touches }));
  const stepAside = useEffectEvent(() => {
    if (leaving || urgent) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(leave, first.at + GLANCE_MS - Date.now());
  });
  useEffect(() => {
    if (touches !== first.touches) stepAside();
  }, [touches]);

  useEffect(() => {
    timer.current = setTimeout(leave, duration);
    announce(message);
    return () => clearTimeout(timer.current);
  }, []);

  return (
    <ToastMotion
      leaving={leaving}
      style={[
        styles.toast,
        { backgroundColor: roles.surface, borderLeftColor: color, shadowOpacity: roles.dark ? 0.45 : 0.2 },
      ]}
    >
      <View pointerEvents="none" style={styles.told}>
        <View style={[styles.disc, { backgroundColor: alpha(color, 0.12) }]}>
          <Icon name={icon} size={16} color={roles.softInk(color)} />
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
    maxWidth: COLUMN.sheet,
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
  told: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: { width: 30, height: 30, borderRadius: 15, alignItems: 'center', justifyContent: 'center' },
  message: { flexShrink: 1, minWidth: 0, fontWeight: '600' },
  close: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
});
