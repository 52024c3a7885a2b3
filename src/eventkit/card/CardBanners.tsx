// Opts out of the React Compiler: this renders rarely, so memoization would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { recurrenceLabel } from './cardText';
import type { CardEvent } from './props';

const SERIES_COLOR = '#6366f1';
const PAST_COLOR = '#4b5563';

/** Shows banners at the top of the card for past and recurring events. */
export function CardBanners({ event, isPast }: { event: CardEvent; isPast: boolean }) {
  const isRecurring = event.is_recurring && !event._isTrending;
  return (
    <>
      {isRecurring && <Banner icon="repeat" label={recurrenceLabel(event)} color={SERIES_COLOR} isTop />}
      {isPast && (
        <Banner icon="calendar" label="PASSED / COMPLETED EVENT" color={PAST_COLOR} isTop={!isRecurring} />
      )}
    </>
  );
}

function Banner({
  icon,
  label,
  color,
  isTop,
}: {
  icon: string;
  label: string;
  color: string;
  isTop: boolean;
}) {
  const ink = useColors().on(color);
  return (
    <View style={[styles.banner, { backgroundColor: color }, isTop && styles.top]}>
      <Icon name={icon} size={13} color={ink} />
      <Text variant="over" color={ink} numberOfLines={1}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    minHeight: 28,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: SPACING.lg,
  },
  top: { borderTopLeftRadius: RADIUS.card - 1, borderTopRightRadius: RADIUS.card - 1 },
});
