import { StyleSheet, View } from 'react-native';
import type { CrossedPathEntry } from '../../data/events/door/checkInManager';
import { isOnline } from '../../data/people/isOnline';
import { openConversation, openProfile } from '../../shell/screens';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { fmtAge } from './fmtAge';

const CROSSED_MEDALS = ['🥇', '🥈', '🥉'];
const AVATAR_COLORS = ['#0891b2', '#7c3aed', '#059669', '#d97706', '#db2777'];
const PIN_COLOR = '#f97316';
const MAX_VENUES = 2;

interface Props {
  entry: CrossedPathEntry;
  /** Index in the list. */
  index: number;
  now: Date;
}

/** A person with the number and venues of shared events. */
export function CrossedPathRow({ entry, index, now }: Props) {
  const colors = useColors();
  const { id, username, avatar_url, crossings, venues } = entry;
  const name = entry.display_name || `@${username}`;
  const age = fmtAge(entry.lastCrossedAt, now.getTime());
  const hiddenVenueCount = venues.length - MAX_VENUES;
  const where =
    venues.slice(0, MAX_VENUES).join(' · ') + (hiddenVenueCount > 0 ? ` +${hiddenVenueCount}` : '');
  const online = isOnline(entry, now);
  const last = age && `Last crossed ${age}`;
  // No medal for people met only once: there are many of them.
  const medal = crossings > 1 ? CROSSED_MEDALS[index] : undefined;
  return (
    <View
      role="listitem"
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: medal ? colors.tintLine : colors.line },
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
        {medal ?? index + 1}
      </Text>
      <PersonRow
        avatar={{
          name: username,
          url: avatar_url,
          size: 40,
          palette: AVATAR_COLORS,
          online,
          background: colors.surface,
        }}
        title={name}
        titleLines={2}
        mark={entry.is_verified ? <Icon name="check-circle" size={14} color="primaryInk" /> : undefined}
        captionMark={where ? <Icon name="map-pin" size={13} color={colors.ink(PIN_COLOR)} /> : undefined}
        caption={where}
        captionLines={2}
        note={last}
        accessibilityLabel={[
          `${index + 1}. ${name}`,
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
              <View style={[styles.pill, { backgroundColor: colors.tint }]}>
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
