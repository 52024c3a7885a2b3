import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { shortDate } from '../../core/time/dates';
import { useCurrency } from '../../device/useCurrency';
import { RSVP_OPTIONS } from '../../eventkit/rsvp/rsvpOptions';
import { eventPriceText, findTier } from '../../eventkit/tiers';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

/**
 * Shows the price with the user's RSVP or the reason why none is possible. For attendees, shows the tier and
 * date.
 */
export function EntryPrice({ page, style }: EventPageProps & { style?: StyleProp<ViewStyle> }) {
  const colors = useColors();
  const money = useCurrency().format;
  const { event, standing: viewerStatus, held: unsentStatus, isSoldOut } = page;
  const savedOption = RSVP_OPTIONS.find(({ status }) => status === viewerStatus.answer);
  // Only people who are going have a booked tier.
  const tier = savedOption?.status === 'going' ? findTier(event, viewerStatus.tier) : undefined;
  const isRefused = isSoldOut && savedOption?.status !== 'going';
  const unsentOption = RSVP_OPTIONS.find(({ status }) => status === unsentStatus);
  const isIn = !isRefused && (unsentOption ?? savedOption)?.status === 'going';
  const when = [tier?.name, shortDate(event.event_date, { weekday: true }), event.event_time];
  const below = unsentOption
    ? isIn
      ? 'Not sent yet'
      : `${unsentOption.label}, not sent`
    : isRefused
      ? 'Event is full'
      : isIn
        ? when.filter(Boolean).join(' · ')
        : savedOption?.label ||
          (page.isScanning && page.spotsLeft ? `${groupThousands(page.spotsLeft)} left` : '');
  return (
    <View style={[styles.text, style]}>
      <Text variant="number" numberOfLines={1} adjustsFontSizeToFit>
        {viewerStatus.performs ? 'On the line-up' : isIn ? 'You’re in' : eventPriceText(event, money)}
      </Text>
      {!!below && (
        <Text
          variant="caption"
          numberOfLines={1}
          color={isRefused && !unsentOption ? colors.ink(colors.danger) : 'muted'}
        >
          {below}
        </Text>
      )}
    </View>
  );
}

// Limit the width, so that the price is never truncated by its neighbours.
const styles = StyleSheet.create({ text: { marginRight: 'auto', maxWidth: '60%' } });
