import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { formatTimeOfDay } from '../../core/time/time';
import type { CarpoolOffer } from '../../data/events/night/carpools';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import type { EventSlotProps } from '../../shell/slots';
import { GUTTER, RADIUS, ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { CollapsingHeaderContext } from '../../ui/collapsingHeader';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { acceptsCarpools, hasCarpoolEnded } from '../sectionAvailability';
import { CarpoolDriverPanel } from './CarpoolDriverPanel';
import { CarpoolOfferCard } from './CarpoolOfferCard';
import { CarpoolOfferForm } from './CarpoolOfferForm';
import { isOwnCarpool, useCarpools } from './useCarpools';

/** Board with the viewer's own carpool first, then all offers. */
export default function CarpoolBoard({ event, userId, about }: EventSlotProps) {
  const lifts = useCarpools(event.id, userId);
  const now = useMinute();
  const page = use(CollapsingHeaderContext);
  const { state, stoodAt, reload, request } = lifts;
  // After a cancellation, drivers and accepted riders still need to find each other.
  const isClosed = isEventUnavailable(event);
  const offers = isEventUnavailable(event) ? lifts.offers.filter(isOwnCarpool) : lifts.offers;
  const [isOffering, setOffering] = useState(false);
  const [managed, setManaged] = useState<CarpoolOffer | null>(null);
  const [postedId, setPostedId] = useState<string | null>(null);
  const postedCard = useRef<ViewInstance>(null);
  const isPosted = offers.some(({ id }) => id === postedId);
  const showPosted = useEffectEvent(() => postedCard.current && page?.scrollIntoView(postedCard.current));
  // Closing the long form moves the new card above the viewport, so scroll to it.
  useEffect(() => {
    if (isPosted) showPosted();
  }, [isPosted]);
  // Guests need a ride home long after the end.
  const mayOffer = !!userId && !isClosed && acceptsCarpools(event, now);
  // The board is above other sections, so reserve its height while loading.
  const isAwaited = about === 'lifts' && lifts.isReading;
  if (isClosed && !offers.length && state !== 'error' && !isAwaited) return null;
  const otherOffers = offers.filter((offer) => !isOwnCarpool(offer));
  const card = (offer: CarpoolOffer) => (
    <CarpoolOfferCard
      key={offer.id}
      offer={offer}
      isWide={isOwnCarpool(offer)}
      hasLeft={hasCarpoolEnded(offer, event, now)}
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
        mayOffer &&
        !isOffering && (
          <Button kind="smallOutline" icon="plus" label="Offer Lift" onPress={() => setOffering(true)} />
        )
      }
    >
      <View style={styles.board}>
        {isOffering && !!userId && (
          <CarpoolOfferForm
            event={event}
            userId={userId}
            offers={offers}
            onPosted={(id) => {
              setPostedId(id);
              setOffering(false);
              reload();
            }}
            onCancel={() => setOffering(false)}
          />
        )}
        {!!stoodAt && (
          <Text variant="caption">{`No connection. This was your lift at ${formatTimeOfDay(stoodAt)}.`}</Text>
        )}
        {isAwaited && <Skeleton height={164} radius={RADIUS.glass} />}
        {offers.filter(isOwnCarpool).map((offer) => (
          <View key={offer.id} ref={offer.id === postedId ? postedCard : undefined}>
            {card(offer)}
          </View>
        ))}
        {otherOffers.length > 0 && (
          <Rail label="Lift offers" bleed={GUTTER}>
            {otherOffers.map(card)}
          </Rail>
        )}
      </View>
      {managed && (
        <CarpoolDriverPanel
          eventId={event.id}
          carpoolId={managed.id}
          seats={managed.seats_available}
          userId={userId}
          onCancelled={() => {
            setManaged(null);
            reload();
          }}
          onClose={() => setManaged(null)}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({ board: { gap: ROW_GAP } });
