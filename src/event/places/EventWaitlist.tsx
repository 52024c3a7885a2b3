import { use } from 'react';
import { tell } from '../../core/tell';
import { Waitlist } from '../../data/events/eventPlaces';
import { whyClosed } from '../../data/events/whyClosed';
import { useToggles } from '../../data/kit/useToggles';
import { useMarks } from '../../eventkit/eventStore';
import { useEventNews } from '../../eventkit/useEventNews';
import type { EventSection } from '../../shell/slots';
import { Button } from '../../ui/Button';
import { PlaceContext } from '../../ui/section/neighbours';
import { Section } from '../../ui/section/Section';
import { openLines, waitingText } from './lines';
import { readPlaces } from './readPlaces';
import { usePlaces } from './usePlaces';

/** Waiting for a place: what is full, how many wait for it, and the way into the line. */
export default function EventWaitlist({ event, userId, rights, isSoldOut }: EventSection) {
  const place = use(PlaceContext);
  const { left, ownTier } = usePlaces(event.id, userId);
  const isGoing = useMarks(event.id).answer === 'going';
  const { isReading, value, reload, take, isOn, count, toggle } = useToggles({
    subject: `${event.id} ${userId}`,
    async read() {
      const places = await readPlaces(event.id);
      return places && { counts: places.waiting, mine: places.own_line === null ? [] : [places.own_line] };
    },
    write: (line, on) =>
      on ? Waitlist.join(event.id, userId ?? '', line) : Waitlist.leave(event.id, userId ?? ''),
    message: 'Could not update waitlist. Try again.',
  });
  useEventNews(event.id, 'places', reload, ({ waiting }) => {
    // The line may have ended for whoever stands in it.
    return !value?.mine.length && take((known) => ({ ...known, counts: waiting }));
  });

  const press = async (line: string) => {
    if (!userId) return tell('Sign in to join the waitlist', 'info');
    const joins = !isOn(line);
    if (!(await toggle(line))) return;
    if (joins) tell("You're on the waitlist! We'll notify you if a spot opens.", 'success');
    else tell('Removed from waitlist', 'info');
  };

  const tiers = event.rsvp_tiers ?? [];
  const lines = openLines({ tiers, isSoldOut, isGoing, ownTier, isFull: (tier) => left(tier) === 0 });
  if (isReading || whyClosed(event)) return null;
  return lines.map(({ key, title }, at) => (
    <PlaceContext
      key={key}
      value={
        place && {
          ...place,
          joinsAbove: at > 0 || place.joinsAbove,
          joinsBelow: at < lines.length - 1 || place.joinsBelow,
        }
      }
    >
      <Section
        title={title}
        icon="users"
        invitation={waitingText(count(key))}
        isUsed={false}
        quietEnd={
          rights.isOrganiser ? null : isOn(key) ? (
            <Button
              kind="smallOutline"
              icon="bell-off"
              label="Leave Waitlist"
              onPress={() => void press(key)}
            />
          ) : (
            <Button kind="small" icon="bell" label="Join Waitlist" onPress={() => void press(key)} />
          )
        }
      />
    </PlaceContext>
  ));
}
