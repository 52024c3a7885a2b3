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
export default function CarpoolBoard({ event, userId, targetSection }: EventSlotProps) {
  const lifts = useCarpools(event.id, userId);
  const now = useMinute();
  const page = use(CollapsingHeaderContext);
  const { state, cachedAt, reload, request } = lifts;
  // After a cancellation, drivers and accepted riders still need to find each other.
  const isClosed = isEventUnavailable(event);
  const offers = isEventUnavailable(event) ? lifts.offers.filter(isOwnCarpool) : lifts.offers;
  const [isFormOpen, setFormOpen] = useState(false);
  const [managedOffer, setManagedOffer] = useState<CarpoolOffer | null>(null);
  const [postedId, setPostedId] = useState<string | null>(null);
  const postedCard = useRef<ViewInstance>(null);
  const isPosted = offers.some(({ id }) => id === postedId);
  const showPosted = useEffectEvent(() => postedCard.current && page?.scrollIntoView(postedCard.current));
  // Closing the long form moves the new card above the viewport, so scroll to it.
  useEffect(() => {
    if (isPosted) showPosted();
  }, [isPosted]);
  // Guests need a ride home long after the end.
  const canOffer = !!userId && !isClosed && acceptsCarpools(event, now);
  // If the page was opened for its carpools, reserve the board's height while loading: it is above other
  // sections.
  const isLoadingLinked = targetSection === 'lifts' && lifts.isReading;
  if (isClosed && !offers.length && state !== 'error' && !isLoadingLinked) return null;
  const otherOffers = offers.filter((offer) => !isOwnCarpool(offer));
  const card = (offer: CarpoolOffer) => (
    <CarpoolOfferCard
      key={offer.id}
      offer={offer}
      isWide={isOwnCarpool(offer)}
      hasDeparted={hasCarpoolEnded(offer, event, now)}
      onRequest={() => request(offer)}
      onManage={() => setManagedOffer(offer)}
    />
  );
  return (
    <Section
      title="Carpool Board"
      icon="navigation"
      invitation={`No lift offers yet.${canOffer ? ' Be the first to offer!' : ''}`}
      isUsed={isFormOpen || offers.length > 0 || isLoadingLinked}
      state={state}
      onRetry={reload}
      onFirst={canOffer ? () => setFormOpen(true) : undefined}
      quietEnd={canOffer ? undefined : null}
      end={
        canOffer &&
        !isFormOpen && (
          <Button kind="smallOutline" icon="plus" label="Offer Lift" onPress={() => setFormOpen(true)} />
        )
      }
    >
      <View style={styles.board}>
        {isFormOpen && !!userId && (
          <CarpoolOfferForm
            event={event}
            userId={userId}
            offers={offers}
            onPosted={(id) => {
              setPostedId(id);
              setFormOpen(false);
              reload();
            }}
            onCancel={() => setFormOpen(false)}
          />
        )}
        {!!cachedAt && (
          <Text variant="caption">{`No connection. This was your lift at ${formatTimeOfDay(cachedAt)}.`}</Text>
        )}
        {isLoadingLinked && <Skeleton height={164} radius={RADIUS.glass} />}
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
      {managedOffer && (
        <CarpoolDriverPanel
          eventId={event.id}
          carpoolId={managedOffer.id}
          seats={managedOffer.seats_available}
          userId={userId}
          onCancelled={() => {
            setManagedOffer(null);
            reload();
          }}
          onClose={() => setManagedOffer(null)}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({ board: { gap: ROW_GAP } });
