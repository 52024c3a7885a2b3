/*
 * Draws the bar above a conversation: a back button, the partner with their presence, and a count
 * of shared events. All of it is derived from the thread on each render, with the clock from
 * useNow as the only other input. Pressing the partner opens their profile, unless the account is
 * deleted; then the press is disabled and the presence line is left out.
 */
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isOnline } from '../../data/people/isOnline';
import { openProfile } from '../../shell/screens';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import type { DirectThread } from './directThread';

/** Partner's name and presence. */
export function ThreadHeader({ thread, onClose }: { thread: DirectThread; onClose: () => void }) {
  const colors = useColors();
  const { partner, typing, crossings } = thread;
  const name = partner.username || 'Raroz';
  // Presence depends on the time as well as on the partner's data, so it is computed from the
  // clock that useNow passes in.
  const isOnlineNow = useNow((now) => isOnline(partner, now));
  // Typing wins over the online check: a partner who types reads as typing even if isOnline says
  // no. The dot below follows the same order and hides while they type.
  const presence = typing ? 'typing...' : isOnlineNow ? 'Online' : 'Offline';
  // A deleted account has no handle to show, so its name goes without the @. The same title serves
  // as the accessibility label, to which presence is added for existing accounts.
  const title = partner.is_deleted ? name : `@${name}`;
  // The comparison with 0 also matters for rendering: a bare 0 before && would be rendered as text
  // outside a Text element, which React Native rejects. One shared event reads "1 CROSSING", two
  // read "2 CROSSINGS".
  return (
    <View style={[styles.bar, { borderBottomColor: colors.line }]}>
      <IconButton kind="plain" icon="arrow-left" iconSize={22} label="Back" onPress={onClose} />
      <PressableScale
        accessibilityLabel={partner.is_deleted ? title : `${title}, ${presence}`}
        accessibilityHint={partner.is_deleted ? undefined : 'Opens their profile'}
        disabled={partner.is_deleted}
        onPress={() => void openProfile(partner.id, partner)}
        style={styles.person}
      >
        <Avatar name={partner.username} url={partner.avatar_url} size={40} online={isOnlineNow} />
        <View style={styles.text}>
          <Text variant="row" numberOfLines={1} style={styles.name}>
            {title}
          </Text>
          {!partner.is_deleted && (
            <View style={styles.presence}>
              {isOnlineNow && !typing && <StatusDot status="live" />}
              <Text
                variant="caption"
                color={typing ? 'primaryInk' : isOnlineNow ? colors.ink(colors.success) : 'muted'}
              >
                {presence}
              </Text>
            </View>
          )}
        </View>
      </PressableScale>
      {crossings > 0 && (
        <View style={[styles.crossings, { backgroundColor: colors.soft(colors.primary) }]}>
          <Text variant="tab" color="primaryInk" style={styles.heavy}>
            {crossings} {crossings === 1 ? 'CROSSING' : 'CROSSINGS'}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.xs,
    paddingLeft: 4,
    paddingRight: GUTTER,
    borderBottomWidth: 1,
  },
  person: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  text: { flex: 1, minWidth: 0 },
  name: { fontWeight: '800' },
  presence: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  crossings: { minHeight: 24, borderRadius: 8, paddingHorizontal: 8, justifyContent: 'center' },
  heavy: { fontWeight: '800' },
});
