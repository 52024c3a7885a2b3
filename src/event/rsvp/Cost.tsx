import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { shortDate } from '../../core/time/dates';
import { useCurrency } from '../../device/useCurrency';
import { ANSWERS } from '../../eventkit/answer/answers';
import { eventPrice, tierOf } from '../../eventkit/tiers';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** The price, and below it the viewer's answer or why there can't be one; for attendees that they are in, and when. */
export function Cost({ page, style }: OfPage & { style?: StyleProp<ViewStyle> }) {
  const roles = useRoles();
  const money = useCurrency().format;
  const { event, standing, held, isSoldOut } = page;
  const given = ANSWERS.find(({ status }) => status === standing.answer);
  // Whoever thinks it over, or doesn't come, has booked nothing.
  const tier = given?.status === 'going' ? tierOf(event, standing.tier) : undefined;
  const isRefused = isSoldOut && given?.status !== 'going';
  const waiting = ANSWERS.find(({ status }) => status === held);
  const isIn = !isRefused && (waiting ?? given)?.status === 'going';
  const when = [tier?.name, shortDate(event.event_date, { weekday: true }), event.event_time];
  const below = waiting
    ? isIn
      ? 'Not sent yet'
      : `${waiting.label}, not sent`
    : isRefused
      ? 'Event is full'
      : isIn
        ? when.filter(Boolean).join(' · ')
        : given?.label || (page.isScanning && page.spotsLeft ? `${grouped(page.spotsLeft)} left` : '');
  return (
    <View style={[styles.text, style]}>
      <Text variant="number" numberOfLines={1} adjustsFontSizeToFit>
        {standing.performs ? 'On the line-up' : isIn ? 'You’re in' : eventPrice(event, money)}
      </Text>
      {!!below && (
        <Text
          variant="caption"
          numberOfLines={1}
          color={isRefused && !waiting ? roles.ink(roles.danger) : 'muted'}
        >
          {below}
        </Text>
      )}
    </View>
  );
}

// What it costs is read whole, whatever stands beside it.
const styles = StyleSheet.create({ text: { marginRight: 'auto', maxWidth: '60%' } });
