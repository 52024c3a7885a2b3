// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { canFollowHost, HostNames, HostPicture, type HostProps } from './host';

/** Shows the host above the text of a wide card. */
export function HostRow({ end, ...host }: HostProps & { end: ReactNode }) {
  const colors = useColors();
  const { event, isFollowing, onFollow } = host;
  const name = event.profiles?.username || 'Raroz';
  return (
    <View style={styles.row}>
      <HostPicture {...host} size={40} background={colors.surface} />
      <View style={styles.names}>
        <HostNames event={event} />
      </View>
      {canFollowHost(host) && (
        <Button
          kind={isFollowing ? 'smallQuiet' : 'smallOutline'}
          label={isFollowing ? 'Following' : '+ Follow'}
          accessibilityLabel={isFollowing ? `Following ${name}` : `Follow ${name}`}
          onPress={() => onFollow(event.profiles!.id!)}
        />
      )}
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  names: { flex: 1, minWidth: 0, gap: SPACING.xs / 2 },
});
