import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { RADIUS, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useExploreShared } from './exploreContext';
import { startsInLabel } from './startsIn';

interface Props {
  event: Event;
  atTop?: boolean;
  /** Something else stands in the same line: without its icon, both have room. */
  isTight?: boolean;
}

/** How soon an event begins, or that it is on. */
export function StartPill({ event, atTop, isTight }: Props) {
  const roles = useRoles();
  const label = startsInLabel(event, useExploreShared().now);
  if (!label) return null;
  const ground = label.live ? roles.dangerSolid : label.soon ? roles.primary : roles.scrim;
  const ink = label.soon ? roles.onPrimary : '#ffffff';
  return (
    <View style={[styles.pill, atTop && styles.top, isTight && styles.tight, { backgroundColor: ground }]}>
      {label.live ? <View style={styles.dot} /> : !isTight && <Icon name="clock" size={13} color={ink} />}
      <Text variant="small" color={ink} style={styles.text}>
        {label.text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 24,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 8,
    borderRadius: RADIUS.badge,
  },
  top: { position: 'absolute', top: 10, left: 10 },
  tight: { paddingHorizontal: 6 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: '#ffffff' },
  text: { fontWeight: '800' },
});
