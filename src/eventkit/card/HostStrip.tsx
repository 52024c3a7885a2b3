// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { gradient } from '../../ui/gradient';
import { canFollowHost, FollowHostButton, HostNames, HostPicture, type HostProps } from './host';

/** Shows the host at the bottom of a photo or match card, with the media buttons. */
export function HostStrip({ end, ...host }: HostProps & { end: ReactNode }) {
  return (
    <View style={[styles.strip, gradient('linear-gradient(180deg, rgba(0,0,0,0), rgba(0,0,0,0.72) 60%)')]}>
      <HostPicture {...host} size={36} background="#111111" isOnPicture />
      <View style={styles.names}>
        <HostNames event={host.event} isOnPicture />
      </View>
      {canFollowHost(host) && <FollowHostButton {...host} />}
      <View style={styles.end}>{end}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  // Start the gradient above the row.
  strip: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingTop: 28,
    paddingBottom: 8,
    paddingLeft: 10,
    borderBottomLeftRadius: 14,
    borderBottomRightRadius: 14,
    pointerEvents: 'box-none',
  },
  names: { flexShrink: 1, minWidth: 0 },
  end: { marginLeft: 'auto' },
});
