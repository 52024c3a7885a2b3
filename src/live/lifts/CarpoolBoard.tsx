/*
 * Shows the lifts to one event and lets the viewer offer one, ask for a seat or manage a lift.
 * useLifts supplies the offers and the request call; the component splits them into the viewer's
 * own, stacked one below the other, and the rest, which go into a rail. Local state opens the form
 * and the driver's panel, and both report back through callbacks that close them and reload the
 * offers. The id of a newly posted offer is kept until a reading contains it, and then its card is
 * brought into view.
 */
import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { clockText } from '../../core/time/time';
import type { CarpoolOffer } from '../../data/events/night/lifts';
import { isOff } from '../../eventkit/isOff';
import type { EventSection } from '../../shell/slots';
import { GUTTER, RADIUS, ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { PinnedPageContext } from '../../ui/pinnedPage';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { hasLeft, takesRiders } from '../when';
import { CarpoolDriverPanel } from './CarpoolDriverPanel';
import { CarpoolOfferCard } from './CarpoolOfferCard';
import { OfferForm } from './OfferForm';
import { isOwn, useLifts } from './useLifts';

/** Who takes whom along: one's own seat first, then all that is offered. */
export default function CarpoolBoard({ event, userId, about }: EventSection) {
  const lifts = useLifts(event.id, userId);
  const now = useMinute();
  const page = use(PinnedPageContext);
  const { state, stoodAt, reload, request } = lifts;
  // Drivers and riders who have agreed still find each other when the event is called off.
  const isClosed = isOff(event);
  // A called-off event keeps just the lifts that the viewer drives or was accepted in. A request
  // that is still pending doesn't pass isOwn, so its card goes too.
  const offers = isOff(event) ? lifts.offers.filter(isOwn) : lifts.offers;
  const [isOffering, setOffering] = useState(false);
  // The offer as it was when its card was pressed. The open panel takes its id and seat count from
  // here, so a reload of the board doesn't change them under it.
  const [managed, setManaged] = useState<CarpoolOffer | null>(null);
  // Set by the form, possibly before the board has read the new offer, so it may match no card for
  // a while.
  const [postedId, setPostedId] = useState<string | null>(null);
  const postedCard = useRef<ViewInstance>(null);
  const isPosted = offers.some(({ id }) => id === postedId);
  // As an effect event it reads the page as it is at the call. As a dependency of the effect
  // below, a changed page context would scroll to the card again.
  const showPosted = useEffectEvent(() => postedCard.current && page?.show(postedCard.current));
  // The long form above the cards is gone, which leaves the new card above the viewport.
  useEffect(() => {
    if (isPosted) showPosted();
  }, [isPosted]);
  // Guests need a way home long after the end.
  const mayOffer = !!userId && !isClosed && takesRiders(event, now);
  // Above all that is read it keeps its room.
  const isAwaited = about === 'lifts' && lifts.isReading;
  // Leaves no empty section on a called-off event. An error still shows, so that it can be
  // retried, and so does the awaited section, which must hold its room while reading. The hooks
  // all stand above this return, since React needs the same ones on each render.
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
        mayOffer &&
        !isOffering && (
          <Button kind="smallOutline" icon="plus" label="Offer Lift" onPress={() => setOffering(true)} />
        )
      }
    >
      <View style={styles.board}>
        {isOffering && !!userId && (
          <OfferForm
            event={event}
            userId={userId}
            offers={offers}
            onPosted={(id) => {
              // The reload ends later, so the id is noted here for the effect above to recognise
              // the offer when it comes in.
              setPostedId(id);
              setOffering(false);
              reload();
            }}
            onCancel={() => setOffering(false)}
          />
        )}
        {!!stoodAt && (
          <Text variant="caption">{`No connection. So your lift stood at ${clockText(stoodAt)}.`}</Text>
        )}
        {isAwaited && <Skeleton height={164} radius={RADIUS.glass} />}
        {offers.filter(isOwn).map((offer) => (
          <View key={offer.id} ref={offer.id === postedId ? postedCard : undefined}>
            {card(offer)}
          </View>
        ))}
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
