import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { askConfirm } from '../../core/confirm';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { capacityStatus } from '../../data/events/door/capacityManager';
import { whyClosed } from '../../data/events/eventHours';
import type { RsvpTier } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { book } from '../../eventkit/answer/answering';
import { eventStore, useMarks } from '../../eventkit/eventStore';
import { tierOf } from '../../eventkit/tiers';
import type { EventSection } from '../../shell/slots';
import { GUTTER, SPACING } from '../../theme';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { NamedToHost } from '../rsvp/NamedToHost';
import { bookable } from './lines';
import { readPlaces } from './readPlaces';
import { TierCard } from './TierCard';
import { usePlaces } from './usePlaces';

/** The experiences of an event, each with its price and the places left; a tap books one. */
export default function EventTiers({ event, userId, rights }: EventSection) {
  const { isReading, left, ownTier, reload } = usePlaces(event.id, userId);
  const isGoing = useMarks(event.id).answer === 'going';
  const isClosed = useNow((now) => !!whyClosed(event, now));
  const [isBooking, startBooking, endBooking] = useBusy();
  const money = useCurrency().format;
  const [chosen, setChosen] = useState('');
  const tiers = event.rsvp_tiers ?? [];

  /** A place in another tier is given up only by who wants that: somebody else may take it at once. */
  const mayBook = async (tier: RsvpTier) => {
    if (userId && isReading) await readPlaces(event.id);
    const held = tierOf(event, eventStore.marks(event.id).tier);
    if (!held || held.id === tier.id || eventStore.marks(event.id).answer === 'not_going') return true;
    return askConfirm({
      title: `Change to ${tier.name}?`,
      message: `You give up your place in ${held.name}.`,
      action: `Book ${tier.name}`,
    });
  };

  const choose = async (tier: RsvpTier) => {
    if (!startBooking()) return;
    setChosen(tier.id);
    // Somebody else may have taken the last place.
    if ((await mayBook(tier)) && !(await book(event, userId, tier, money))) reload();
    endBooking();
  };

  if (isClosed) return null;
  return (
    <View role="group" aria-label="Choose your experience" style={styles.section}>
      <Text variant="over">Choose your experience</Text>
      <Rail label="Tiers" bleed={GUTTER}>
        {tiers.map((tier) => (
          <TierCard
            key={tier.id}
            tier={tier}
            left={bookable(left(tier), capacityStatus(event), isGoing)}
            isOwn={ownTier === tier.id}
            disabled={rights.isOrganiser || isBooking}
            busy={isBooking && tier.id === chosen}
            onPress={() => void choose(tier)}
          />
        ))}
      </Rail>
      {!rights.isOrganiser && <NamedToHost />}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
});
