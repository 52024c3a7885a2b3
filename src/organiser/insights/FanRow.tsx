import { StyleSheet, View } from 'react-native';
import type { PosterFan } from '../../data/events/posterInsights';
import { openProfile } from '../../shell/doors';
import { getGhostAlias } from '../../shell/identity/privacy';
import { ROW_GAP, SIGNAL, useRoles } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { deedsOf } from './fanText';

const AVATAR = 40;
const PLACE = 18;

/** Whoever hides has a made-up name, and no page to open. */
export function FanRow({ fan, place }: { fan: PosterFan; place: number }) {
  const roles = useRoles();
  const { userId, username, avatar_url } = fan;
  const name = username ?? getGhostAlias(userId);
  return (
    <View style={styles.row}>
      {place > 1 && <View style={[styles.line, { backgroundColor: roles.line }]} />}
      <Text variant="row" color={place > 3 ? 'muted' : 'text'} center style={styles.place}>
        {place}
      </Text>
      <PersonRow
        avatar={{ name, url: avatar_url, size: AVATAR }}
        title={`@${name}`}
        mark={fan.isRealFan && <RealFan />}
        caption={deedsOf(fan)}
        accessibilityLabel={[`@${name}`, fan.isRealFan && 'Real fan', deedsOf(fan)]
          .filter(Boolean)
          .join(', ')}
        onPress={username ? () => openProfile(userId, { id: userId, username, avatar_url }) : undefined}
        style={styles.person}
      />
    </View>
  );
}

function RealFan() {
  const roles = useRoles();
  return (
    <View style={[styles.mark, { backgroundColor: roles.soft(SIGNAL.warning) }]}>
      <Text variant="small" color={roles.softInk(SIGNAL.warning)} style={styles.strong}>
        👑 Real fan
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 58, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  line: { position: 'absolute', top: 0, right: 0, left: PLACE + AVATAR + 2 * ROW_GAP, height: 1 },
  place: { width: PLACE },
  person: { flex: 1, minWidth: 0 },
  mark: { height: 18, justifyContent: 'center', borderRadius: 6, paddingHorizontal: 6 },
  strong: { fontWeight: '700' },
});
