import { StyleSheet, View } from 'react-native';
import { useCurrency } from '../../device/useCurrency';
import { ANSWERS } from '../../eventkit/answer/answers';
import { eventPrice, placePrice, tierOf, tierPrice } from '../../eventkit/tiers';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** What it costs whoever doesn't perform there, and below it what the viewer has answered, or why they can't. */
export function Cost({ page }: OfPage) {
  const roles = useRoles();
  const money = useCurrency().format;
  const { event, standing, held, isSoldOut } = page;
  const given = ANSWERS.find(({ status }) => status === standing.answer);
  // Whoever thinks it over, or doesn't come, has booked nothing.
  const tier = given?.status === 'going' ? tierOf(event, standing.tier) : undefined;
  const isRefused = isSoldOut && given?.status !== 'going';
  const priceOf = given?.status === 'going' ? placePrice : eventPrice;
  const waiting = ANSWERS.find(({ status }) => status === held);
  const below = waiting
    ? `${waiting.label}, not sent`
    : isRefused
      ? 'Event is full'
      : tier?.name || given?.label;
  return (
    <View style={styles.text}>
      <Text variant="number" numberOfLines={1} adjustsFontSizeToFit>
        {standing.performs ? 'On the line-up' : tier ? tierPrice(tier, money) : priceOf(event, money)}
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
