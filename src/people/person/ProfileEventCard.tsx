/*
 * Shows an event as a bordered card with picture, date, venue and vibe count, and opens it on
 * press. Events that are over look faded and are marked as passed. The owner also gets an edit
 * button, whose results go back through the event store and the parent's callback.
 */
import { StyleSheet, View } from 'react-native';
import { dayText } from '../../core/time/time';
import { isOver } from '../../data/events/whyClosed';
import type { Event } from '../../data/records';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { eventStore, useEvent } from '../../eventkit/eventStore';
import { closeEvent, hasDoor, openDoor, openEvent } from '../../shell/doors';
import { alpha, RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';

interface Props {
  event: Event;
  isOwn: boolean;
  /**
   * Handed to the editor unchanged, so that the parent decides what to do after a save.
   */
  onSaved: () => void;
}

/** One event of a person's own. */
export function ProfileEventCard({ event: listed, isOwn, onSaved }: Props) {
  // Everything below uses this event rather than the listed one, so the card can show changes that
  // reached the store after the list was loaded.
  const event = useEvent(listed);
  const roles = useRoles();
  const isPast = isOver(event);
  const title = event.title || 'Untitled Yolv';
  // Empty parts are dropped before joining, so an event without a venue leaves no dangling
  // separator. If nothing is left, the passed mark further down also goes without its leading dot.
  const facts = [dayText(event.event_date ?? '', { day: 'numeric', month: 'short' }), event.venue_name]
    .filter(Boolean)
    .join(' · ');
  const ink = isPast ? roles.muted : roles.primaryInk;
  // A missing count is shown and read out as 0.
  const vibes = event.vibe_count || 0;
  // Reached only from the button below, which needs both the own profile and a registered
  // editEvent door.
  const edit = () =>
    openDoor('editEvent', {
      event,
      // The store takes a list, so the single changed event is wrapped in one.
      onUpdated: (changed) => eventStore.learn([changed]),
      onDeleted: closeEvent,
      onSaved,
    });
  return (
    <View style={[styles.card, { borderColor: alpha(event.category_color || roles.primary, 0.3) }]}>
      <View style={styles.row}>
        <EventRow
          title={title}
          picture={eventImageUrl(event)}
          size={52}
          isFaded={isPast}
          label={[title, facts, isPast && 'passed', `${vibes} vibes`].filter(Boolean).join(', ')}
          onPress={() => openEvent(event)}
          end={
            <View style={styles.vibes}>
              <Icon name="zap" size={15} color={ink} />
              <Text variant="row" color={ink} style={styles.number}>
                {vibes}
              </Text>
            </View>
          }
        >
          <Text variant="caption" numberOfLines={1}>
            {facts}
            {isPast && (
              <Text variant="caption" style={styles.passed}>
                {facts ? ' · PASSED' : 'PASSED'}
              </Text>
            )}
          </Text>
        </EventRow>
      </View>
      {isOwn && hasDoor('editEvent') && (
        <IconButton kind="plain" icon="edit-2" iconSize={18} label={`Edit ${title}`} onPress={edit} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    paddingLeft: SPACING.sm,
    paddingRight: SPACING.md,
    paddingVertical: 2,
  },
  row: { flex: 1, minWidth: 0 },
  vibes: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  number: { fontVariant: ['tabular-nums'], fontWeight: '800' },
  passed: { fontWeight: '800' },
});
