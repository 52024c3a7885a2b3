/*
 * Shows up to eight people who are going to an event in a row that scrolls sideways. It reads them
 * itself and takes the number going from its parent, as a sign that the list may have changed.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { GuestList } from '../../data/events/door/guestList';
import { useRead } from '../../data/kit/useRead';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';

/** Attendees who responded last; refetched when the number of attendees changes. */
export function TopAttendees({ eventId, going }: { eventId: string; going: number }) {
  const colors = useColors();
  // The number going is no part of the request; it is there to trigger a new read. If one person
  // leaves as another joins, it stays the same and so does the row.
  const guests = useRead(
    `latest ${eventId}`,
    () => GuestList.read(eventId, { status: 'going', size: 8 }),
    String(going),
  );
  // Checked before the empty case, which would otherwise hide a failed first load.
  if (guests.state === 'error')
    return <InlineError title="The latest guests could not be loaded" onRetry={guests.reload} />;
  // Covers both a first load still under way and an event without attendees, so the heading
  // doesn't appear over an empty row.
  if (!guests.value?.length) return null;
  return (
    <View style={styles.part}>
      <Text variant="over" accessibilityRole="header">
        Top Ravazu
      </Text>
      <ScrollView
        horizontal
        // Makes the row scrollable by keyboard: it contains no focusable elements.
        tabIndex={0}
        role="group"
        aria-label="Top Ravazu"
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.people}
      >
        {guests.value.map(({ id, username, display_name, avatar_url }) => (
          <View key={id} style={[styles.person, { backgroundColor: colors.fill }]}>
            <Avatar name={username} url={avatar_url} size={28} />
            <Text variant="label">{display_name || username || 'Yolv'}</Text>
          </View>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The padding of people gives back the margin that strip takes away, so the first person lines up
 * with the heading; change the two together.
 */
const styles = StyleSheet.create({
  part: { gap: SPACING.sm },
  // Extends to the edges of the panel.
  strip: { marginHorizontal: -ROW_GAP },
  people: { gap: SPACING.sm, paddingHorizontal: ROW_GAP },
  person: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderRadius: 18,
    paddingLeft: 4,
    paddingRight: 12,
  },
});
