import { StyleSheet, View } from 'react-native';
import type { CrossedPathEntry } from '../../data/events/door/checkInManager';
import { isOnline } from '../../data/people/isOnline';
import { openConversation, openProfile } from '../../shell/doors';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { fmtAge } from './fmtAge';

const CROSSED_MEDALS = ['🥇', '🥈', '🥉'];
const COLORS = ['#0891b2', '#7c3aed', '#059669', '#d97706', '#db2777'];
const PIN = '#f97316';
const SHOWN_VENUES = 2;

interface Props {
  entry: CrossedPathEntry;
  /** Place in the list, from 0. */
  place: number;
  now: Date;
}

/** Somebody whom one keeps meeting, how often, and where. */
export function CrossedRow({ entry, place, now }: Props) {
  const roles = useRoles();
  const { id, username, avatar_url, crossings, venues } = entry;
  const name = entry.display_name || `@${username}`;
  const age = fmtAge(entry.lastCrossedAt, now.getTime());
  const others = venues.length - SHOWN_VENUES;
  const where = venues.slice(0, SHOWN_VENUES).join(' · ') + (others > 0 ? ` +${others}` : '');
  const online = isOnline(entry, now);
  const last = age && `Last crossed ${age}`;
  // Who was met once is one of many.
  const medal = crossings > 1 ? CROSSED_MEDALS[place] : undefined;
  return (
    <View
      role="listitem"
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: medal ? roles.tintLine : roles.line },
      ]}
    >
      <Text
        variant={medal ? 'heading' : 'label'}
        color="muted"
        center
        maxFontSizeMultiplier={1}
        aria-hidden
        style={styles.rank}
      >
        {medal ?? place + 1}
      </Text>
      <PersonRow
        avatar={{
          name: username,
          url: avatar_url,
          size: 40,
          palette: COLORS,
          online,
          ground: roles.surface,
        }}
        title={name}
        titleLines={2}
        mark={entry.is_verified ? <Icon name="check-circle" size={14} color="primaryInk" /> : undefined}
        captionMark={where ? <Icon name="map-pin" size={13} color={roles.ink(PIN)} /> : undefined}
        caption={where}
        captionLines={2}
        note={last}
        accessibilityLabel={[
          `${place + 1}. ${name}`,
          entry.is_verified && 'verified',
          online && 'online',
          `crossed ${crossings} ${crossings === 1 ? 'time' : 'times'}`,
          where,
          last,
        ]
          .filter(Boolean)
          .join(', ')}
        accessibilityHint="Opens their profile"
        onPress={() => openProfile(id, entry)}
        end={
          <View style={styles.end}>
            <View aria-hidden style={styles.count}>
              <View style={[styles.pill, { backgroundColor: roles.tint }]}>
                <Text variant="label" color="primaryInk" style={styles.heavy}>
                  {crossings}×
                </Text>
              </View>
              <Text variant="over" maxFontSizeMultiplier={1} style={styles.word}>
                crossed
              </Text>
            </View>
            <IconButton
              kind="plain"
              icon="message-circle"
              label={`Message ${name}`}
              onPress={() => openConversation({ id, username, avatar_url })}
            />
          </View>
        }
        style={styles.person}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.xs,
    paddingLeft: SPACING.sm,
    paddingVertical: SPACING.sm,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
  },
  rank: { width: 28 },
  person: { flex: 1, minWidth: 0, gap: SPACING.xs },
  end: { flexDirection: 'row', alignItems: 'center', marginLeft: SPACING.xs },
  count: { alignItems: 'center', gap: 2 },
  pill: {
    minWidth: 36,
    paddingVertical: 3,
    paddingHorizontal: SPACING.sm,
    borderRadius: 11,
    alignItems: 'center',
  },
  heavy: { fontWeight: '800' },
  word: { letterSpacing: 0 },
});
