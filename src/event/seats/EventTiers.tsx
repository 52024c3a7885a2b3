import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirmAction } from '../../core/confirm';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { closedReason } from '../../data/events/eventHours';
import type { RsvpTier } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { eventStore, useStoredViewerStatus } from '../../eventkit/eventStore';
import { bookTier } from '../../eventkit/rsvp/rsvpActions';
import { findTier } from '../../eventkit/tiers';
import type { EventSlotProps } from '../../shell/slots';
import { GUTTER, SPACING } from '../../theme';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { RsvpVisibility } from '../rsvp/RsvpVisibility';
import { bookableSpots } from './availableWaitlists';
import { readSeats } from './readSeats';
import { TierCard } from './TierCard';
import { useEventSeats } from './useEventSeats';

/** Lists the ticket tiers of an event with price and free spots. A tap books one. */
export default function EventTiers({ event, userId, rights }: EventSlotProps) {
  const { isReading, left, ownTier, reload } = useEventSeats(event.id, userId);
  const isGoing = useStoredViewerStatus(event.id).rsvp === 'going';
  const isClosed = useNow((now) => !!closedReason(event, now));
  const [isBooking, startBooking, endBooking] = useBusy();
  const money = useCurrency().format;
  const [selectedId, setSelectedId] = useState('');
  const tiers = event.rsvp_tiers ?? [];

  /** Changing the tier gives up the current spot, which others can take at once, so ask first. */
  const mayBook = async (tier: RsvpTier) => {
    if (userId && isReading) await readSeats(event.id);
    const bookedTier = findTier(event, eventStore.viewerStatus(event.id).tier);
    if (!bookedTier || bookedTier.id === tier.id || eventStore.viewerStatus(event.id).rsvp === 'not_going')
      return true;
    return confirmAction({
      title: `Change to ${tier.name}?`,
      message: `You give up your place in ${bookedTier.name}.`,
      action: `Book ${tier.name}`,
    });
  };

  const choose = async (tier: RsvpTier) => {
    if (!startBooking()) return;
    setSelectedId(tier.id);
    // Refetch if booking fails: the last spot may have just been taken.
    if ((await mayBook(tier)) && !(await bookTier(event, userId, tier, money))) reload();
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
            left={bookableSpots(left(tier), capacityStatusOf(event), isGoing)}
            isOwn={ownTier === tier.id}
            disabled={rights.isOrganiser || isBooking}
            busy={isBooking && tier.id === selectedId}
            onPress={() => void choose(tier)}
          />
        ))}
      </Rail>
      {!rights.isOrganiser && <RsvpVisibility />}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
});
