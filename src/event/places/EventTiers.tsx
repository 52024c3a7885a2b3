import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { whyClosed } from '../../data/events/whyClosed';
import type { RsvpTier } from '../../data/records';
import { book } from '../../eventkit/deeds';
import type { EventSection } from '../../shell/slots';
import { GUTTER, SPACING } from '../../theme';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { TierCard } from './TierCard';
import { usePlaces } from './usePlaces';

/** The experiences of an event, each with its price and the places left; a tap books one. */
export default function EventTiers({ event, userId, rights }: EventSection) {
  const { left, ownTier, reload } = usePlaces(event.id, userId);
  const [isBooking, setBooking] = useState(false);
  const tiers = event.rsvp_tiers ?? [];

  const choose = async (tier: RsvpTier) => {
    setBooking(true);
    // Somebody else may have taken the last place.
    if (!(await book(event, userId, tier))) reload();
    setBooking(false);
  };

  if (whyClosed(event)) return null;
  return (
    <View role="group" aria-label="Choose your experience" style={styles.section}>
      <Text variant="over">Choose your experience</Text>
      <Rail label="Tiers" bleed={GUTTER}>
        {tiers.map((tier) => (
          <TierCard
            key={tier.id}
            tier={tier}
            left={left(tier)}
            isOwn={ownTier === tier.id}
            disabled={rights.isOrganiser || isBooking}
            onPress={() => void choose(tier)}
          />
        ))}
      </Rail>
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
});
