import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { clockText } from '../../core/time/time';
import type { CarpoolOffer } from '../../data/events/night/lifts';
import { isOff } from '../../eventkit/isOff';
import type { EventSection } from '../../shell/slots';
import { GUTTER, RADIUS, ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { hasLeft } from '../when';
import { CarpoolDriverPanel } from './CarpoolDriverPanel';
import { CarpoolOfferCard } from './CarpoolOfferCard';
import { OfferForm } from './OfferForm';
import { isOwn, useLifts } from './useLifts';

/** Who takes whom along: one's own seat first, then all that is offered. */
export default function CarpoolBoard({ event, userId, isOver, about }: EventSection) {
  const lifts = useLifts(event.id, userId);
  const now = useMinute();
  const { state, stoodAt, reload, request } = lifts;
  // Whoever agreed on a lift finds each other though the event was called off.
  const isClosed = isOver || isOff(event);
  const offers = isOff(event) ? lifts.offers.filter(isOwn) : lifts.offers;
  const [isOffering, setOffering] = useState(false);
  const [managed, setManaged] = useState<CarpoolOffer | null>(null);
  const mayOffer = !!userId && !isClosed;
  // Above all that is read it keeps its room.
  const isAwaited = about === 'lifts' && lifts.isReading;
  // Afterwards nobody offers one any more.
  if (isClosed && !offers.length && state !== 'error' && !isAwaited) return null;
  const others = offers.filter((offer) => !isOwn(offer));
  const card = (offer: CarpoolOffer) => (
    <CarpoolOfferCard
      key={offer.id}
      offer={offer}
      isWide={isOwn(offer)}
      hasLeft={hasLeft(offer, event, now)}
      onRequest={() => request(offer)}
      onManage={() => setManaged(offer)}
    />
  );
  return (
    <Section
      title="Carpool Board"
      icon="navigation"
      invitation={`No lift offers yet.${mayOffer ? ' Be the first to offer!' : ''}`}
      isUsed={isOffering || offers.length > 0 || isAwaited}
      state={state}
      onRetry={reload}
      onFirst={mayOffer ? () => setOffering(true) : undefined}
      quietEnd={mayOffer ? undefined : null}
      end={
        mayOffer && (
          <Button
            kind="smallOutline"
            icon={isOffering ? 'x' : 'plus'}
            label={isOffering ? 'Cancel' : 'Offer Lift'}
            onPress={() => setOffering(!isOffering)}
          />
        )
      }
    >
      <View style={styles.board}>
        {isOffering && !!userId && (
          <OfferForm
            event={event}
            userId={userId}
            offers={offers}
            onPosted={() => {
              setOffering(false);
              reload();
            }}
          />
        )}
        {!!stoodAt && (
          <Text variant="caption">{`No connection. So your lift stood at ${clockText(stoodAt)}.`}</Text>
        )}
        {isAwaited && <Skeleton height={164} radius={RADIUS.glass} />}
        {offers.filter(isOwn).map(card)}
        {others.length > 0 && (
          <Rail label="Lift offers" bleed={GUTTER}>
            {others.map(card)}
          </Rail>
        )}
      </View>
      {managed && (
        <CarpoolDriverPanel
          eventId={event.id}
          carpoolId={managed.id}
          seats={managed.seats_available}
          userId={userId}
          onClose={() => setManaged(null)}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({ board: { gap: ROW_GAP } });
