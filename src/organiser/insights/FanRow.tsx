/*
 * Draws one ranked attendee as a number, a person row and, for real fans, a badge. Whether the
 * user has a username decides both the name shown and whether the row can be pressed.
 */
import { StyleSheet, View } from 'react-native';
import type { PosterFan } from '../../data/events/posterInsights';
import { getGhostAlias } from '../../shell/identity/privacy';
import { openProfile } from '../../shell/screens';
import { ROW_GAP, SIGNAL_COLORS, useColors } from '../../theme';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { fanActivityText } from './insightsText';

/**
 * This and RANK_WIDTH also set where the divider starts, so it stays aligned with the text next to
 * the avatar when either changes.
 */
const AVATAR_SIZE = 40;
const RANK_WIDTH = 18;

/** Row of an active attendee. Users in ghost mode have an alias and no profile to open. */
export function FanRow({ fan, rank }: { fan: PosterFan; rank: number }) {
  const colors = useColors();
  const { userId, username, avatar_url } = fan;
  const name = username ?? getGhostAlias(userId);
  // The divider sits above a row, so rank 1 has none. Ranks 1 to 3 use the normal text color, and
  // 4 onwards are muted. In the accessibility label, filter(Boolean) drops the "Real fan" part
  // when it is false, so no stray comma is read out.
  return (
    <View style={styles.row}>
      {rank > 1 && <View style={[styles.line, { backgroundColor: colors.line }]} />}
      <Text variant="row" color={rank > 3 ? 'muted' : 'text'} center style={styles.place}>
        {rank}
      </Text>
      <PersonRow
        avatar={{ name, url: avatar_url, size: AVATAR_SIZE }}
        title={`@${name}`}
        mark={fan.isRealFan && <RealFanBadge />}
        caption={fanActivityText(fan)}
        accessibilityLabel={[`@${name}`, fan.isRealFan && 'Real fan', fanActivityText(fan)]
          .filter(Boolean)
          .join(', ')}
        onPress={username ? () => openProfile(userId, { id: userId, username, avatar_url }) : undefined}
        style={styles.person}
      />
    </View>
  );
}

/**
 * Background and text derive from the same signal color through the current theme.
 */
function RealFanBadge() {
  const colors = useColors();
  return (
    <View style={[styles.mark, { backgroundColor: colors.soft(SIGNAL_COLORS.warning) }]}>
      <Text variant="small" color={colors.softInk(SIGNAL_COLORS.warning)} style={styles.strong}>
        👑 Real fan
      </Text>
    </View>
  );
}

/**
 * The divider is positioned absolutely, so it takes no space or gap among the row's items.
 */
const styles = StyleSheet.create({
  row: { minHeight: 58, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  line: { position: 'absolute', top: 0, right: 0, left: RANK_WIDTH + AVATAR_SIZE + 2 * ROW_GAP, height: 1 },
  place: { width: RANK_WIDTH },
  person: { flex: 1, minWidth: 0 },
  mark: { height: 18, justifyContent: 'center', borderRadius: 6, paddingHorizontal: 6 },
  strong: { fontWeight: '700' },
});
