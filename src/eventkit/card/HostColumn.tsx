// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAX_LIST_FONT_SCALE } from '../../theme';
import { Text } from '../../ui/Text';
import { canFollowHost, FollowHostButton, HostPicture, type HostProps, HostScore, hostNames } from './host';

interface HostColumnProps extends HostProps {
  /** Shown at the top: bookmark button and picture counter. */
  top: ReactNode;
  /** Shown at the bottom: like and download buttons. */
  bottom: ReactNode;
}

/** Allows line breaks after the dots and underscores of a username. */
const withLineBreaks = (name: string) => name.replace(/[._]/g, '$&\u200b');

/** Shows the host next to a poster. */
export function HostColumn({ top, bottom, ...host }: HostColumnProps) {
  return (
    <View style={styles.column}>
      <View style={styles.top}>{top}</View>
      <View style={styles.host}>
        <HostPicture {...host} size={44} background="#222222" isOnPicture />
        {hostNames(host.event.profiles?.username).map((name) => (
          <Text
            key={name}
            variant="small"
            color="#ffffff"
            center
            numberOfLines={2}
            maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}
            style={styles.name}
          >
            {withLineBreaks(name)}
          </Text>
        ))}
        <HostScore event={host.event} color="#ffffff" isOnPicture />
        {canFollowHost(host) && <FollowHostButton {...host} />}
      </View>
      <View style={styles.bottom}>{bottom}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, minWidth: 92, alignItems: 'center', justifyContent: 'space-between' },
  top: { alignSelf: 'stretch', alignItems: 'flex-end', gap: 6, padding: 8 },
  host: { alignItems: 'center', gap: 4, paddingHorizontal: 4, maxWidth: '100%' },
  name: { fontSize: 12, lineHeight: 15, fontWeight: '700', marginTop: 2 },
  bottom: { minHeight: 44, justifyContent: 'center' },
});
