import { StyleSheet, View } from 'react-native';
import { longDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { EventThumb } from '../../eventkit/EventThumb';
import { SEE_POSTER, venueAndCityOf } from '../../eventkit/eventText';
import { eventPriceText } from '../../eventkit/tiers';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { ChoiceTile, THIRD_WIDTH_STYLE } from '../../ui/ChoiceTile';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { RSVP_OPTIONS_WITH_COLORS, spotsLabel } from './rsvpTexts';
import type { RsvpSheetState } from './useRsvpSheet';

type RsvpChoicesProps = { event: Event; rsvp: RsvpSheetState; onClose: () => void };

/** Returns a text such as "Entry R 60, paid to the organiser". */
function entryPriceText(price: string) {
  if (price === 'FREE') return 'Free entry';
  if (price === SEE_POSTER.price) return 'Price on the poster';
  return `Entry ${price.replace(/^From/, 'from')}, paid to the organiser`;
}

/** Shows the event's details and the RSVP options. */
export function RsvpChoices({ event, rsvp, onClose }: RsvpChoicesProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const { capacityStatus, selected } = rsvp;
  const left = spotsLabel(capacityStatus);
  return (
    <View style={styles.page}>
      <View style={styles.head}>
        <EventThumb event={event} width={56} height={75} />
        <View style={styles.facts}>
          <Text variant="sheetTitle" numberOfLines={2}>
            {event.title || 'Untitled Yolv'}
          </Text>
          <Text variant="cardBody" style={styles.when}>
            {[longDate(event.event_date), event.event_time].filter(Boolean).join(' · ')}
          </Text>
          <Text variant="cardBody" color="muted" numberOfLines={2}>
            {venueAndCityOf(event)}
          </Text>
        </View>
        <IconButton icon="x" label="Close" onPress={onClose} />
      </View>
      <View style={[styles.cost, { backgroundColor: colors.fill }]}>
        <Icon name="tag" size={18} color="muted" />
        <View style={styles.facts}>
          <Text variant="row">{entryPriceText(eventPriceText(event, money))}</Text>
          {!!left && (
            <Text
              variant="caption"
              color={colors.ink(capacityStatus.isSoldOut ? colors.danger : colors.success)}
            >
              {left}
            </Text>
          )}
        </View>
      </View>
      <Text variant="over" style={styles.question}>
        Are you going?
      </Text>
      <View role="radiogroup" aria-label="Are you going?" style={styles.choices}>
        {RSVP_OPTIONS_WITH_COLORS.map(({ status, ...choice }) => (
          <ChoiceTile
            key={status}
            role="radio"
            {...choice}
            selected={selected === status}
            disabled={rsvp.isSaving}
            onPress={() => rsvp.pick(status)}
            style={styles.choice}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: 26, gap: ROW_GAP },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: ROW_GAP },
  facts: { flex: 1, minWidth: 0, gap: 2 },
  when: { fontWeight: '700' },
  cost: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: 14,
    paddingVertical: SPACING.sm,
    borderRadius: RADIUS.input,
  },
  question: { paddingTop: SPACING.xs },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  choice: { ...THIRD_WIDTH_STYLE, minHeight: 72 },
});
