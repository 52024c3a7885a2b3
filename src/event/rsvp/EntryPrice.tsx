import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { shortDate } from '../../core/time/dates';
import { useCurrency } from '../../device/useCurrency';
import { RSVP_OPTIONS } from '../../eventkit/rsvp/rsvpOptions';
import { eventPriceText, findTier } from '../../eventkit/tiers';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

/** Returns whether the user is going, including an RSVP that is still to be sent. */
function isShownAsGoing({ viewerStatus, unsentRsvp, isSoldOut }: EventPageProps['page']) {
  const isFull = isSoldOut && viewerStatus.rsvp !== 'going';
  return !isFull && (unsentRsvp ?? viewerStatus.rsvp) === 'going';
}

/** Returns whether `EntryPrice` shows the price, not that the user is going or performs. */
export const showsPrice = (page: EventPageProps['page']) =>
  !page.viewerStatus.performs && !isShownAsGoing(page);

/** Shows the price and the user's RSVP, or that the event is full. For attendees, shows the tier and date. */
export function EntryPrice({ page, style }: EventPageProps & { style?: StyleProp<ViewStyle> }) {
  const colors = useColors();
  const money = useCurrency().format;
  const { event, viewerStatus, unsentRsvp: unsentStatus, isSoldOut } = page;
  const savedOption = RSVP_OPTIONS.find(({ status }) => status === viewerStatus.rsvp);
  // Only people who are going have a booked tier.
  const tier = savedOption?.status === 'going' ? findTier(event, viewerStatus.tier) : undefined;
  const isFull = isSoldOut && savedOption?.status !== 'going';
  const unsentOption = RSVP_OPTIONS.find(({ status }) => status === unsentStatus);
  const isGoing = isShownAsGoing(page);
  const details = [tier?.name, shortDate(event.event_date, { weekday: true }), event.event_time];
  const caption = unsentOption
    ? isGoing
      ? 'Not sent yet'
      : `${unsentOption.label}, not sent`
    : isFull
      ? 'Event is full'
      : isGoing
        ? details.filter(Boolean).join(' · ')
        : savedOption?.label ||
          (page.isScanning && page.spotsLeft ? `${groupThousands(page.spotsLeft)} left` : '');
  return (
    <View style={[styles.text, style]}>
      <Text variant="number" numberOfLines={1} adjustsFontSizeToFit>
        {viewerStatus.performs ? 'On the line-up' : isGoing ? 'You’re in' : eventPriceText(event, money)}
      </Text>
      {!!caption && (
        <Text
          variant="caption"
          numberOfLines={1}
          color={isFull && !unsentOption ? colors.ink(colors.danger) : 'muted'}
        >
          {caption}
        </Text>
      )}
    </View>
  );
}

// Limit the width, so that the price shrinks instead of being truncated next to the buttons.
const styles = StyleSheet.create({ text: { marginRight: 'auto', maxWidth: '60%' } });
