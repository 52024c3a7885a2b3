import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useLatest } from '../../core/hooks/useLatest';
import { useNow } from '../../core/hooks/useMinute';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { OfflineTickets } from '../../data/events/door/offlineTickets';
import { closedReason } from '../../data/events/eventHours';
import { useViewerEventState } from '../../eventkit/eventStore';
import { answer } from '../../eventkit/rsvp/rsvpActions';
import { type ActiveRsvpStatus, RSVP_MESSAGES } from '../../eventkit/rsvp/rsvpOptions';
import { useAgeRefusal } from '../../eventkit/rsvp/useAgeRefusal';
import { openSignUpForEvent } from '../../eventkit/signInForEvent';
import { preloadScreen, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { useUnsentRsvp } from '../useUnsentRsvp';
import { readOwnRsvp } from './readOwnRsvp';
import { OWN_EVENT_REFUSAL } from './rsvpTexts';

type StoredRsvp = NonNullable<Awaited<ReturnType<typeof readOwnRsvp>>>;

/** Choosing an answer, storing it, and the ticket that comes of it. */
export function useRsvpSheet({ event, onRsvped, showTicket }: Omit<ScreenProps<'rsvp'>, 'onClose'>) {
  const userId = useAuth().user?.id;
  const [picked, setPicked] = useState<ActiveRsvpStatus | null>(null);
  const [rsvp, setRsvp] = useState<StoredRsvp | null>(null);
  const tooYoung = useAgeRefusal(event);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [saved, setSaved] = useState<{ answer: ActiveRsvpStatus; isNew?: boolean } | null>(
    showTicket ? { answer: 'going' } : null,
  );
  const [isTicketLost, setTicketLost] = useState(false);
  const start = useLatest();

  const eventCapacity = capacityStatusOf(event);
  // An answer given before is shown as the one that holds.
  const before = useViewerEventState(event.id).answer as ActiveRsvpStatus | null;
  const isGoing = before === 'going';
  // Taken back on another device, or by the event's team: the ticket in hand opens no door any more.
  const [wasGoing, setWasGoing] = useState(isGoing);
  if (wasGoing !== isGoing) {
    setWasGoing(isGoing);
    if (saved?.answer === 'going' && !isGoing) {
      setSaved(null);
      setPicked(null);
    }
  }
  const unsentStatus = useUnsentRsvp(event.id, userId ?? null);
  const selected = picked ?? unsentStatus ?? before;
  /** Nothing changes: who is going only looks at the ticket again. */
  const isKept = selected === 'going' && isGoing && (unsentStatus ?? 'going') === 'going';
  /** Going is chosen, but the last place is taken. */
  const isRefused = selected === 'going' && !isGoing && eventCapacity.isSoldOut;

  const closedText = useNow((now) => closedReason(event, now));
  const obstacle = () => {
    if (userId && event.author_id === userId) return OWN_EVENT_REFUSAL;
    if (!selected || selected === 'not_going') return null;
    return closedText ?? (isKept ? null : (tooYoung ?? (isRefused ? RSVP_MESSAGES.inSheet.full : null)));
  };

  const load = async () => {
    const isLatest = start();
    const read = userId ? await readOwnRsvp(event.id, userId) : undefined;
    if (read !== undefined && isLatest()) setRsvp(read);
    return read;
  };
  const findTicket = async () => {
    setTicketLost(false);
    const cachedTicket = userId ? await OfflineTickets.find(userId, event.id) : null;
    if (cachedTicket) setRsvp((now) => now ?? { tier_id: null, ...cachedTicket.rsvp, status: 'going' });
    const read = await load();
    if (read !== undefined || !cachedTicket) setTicketLost(read?.status !== 'going');
  };
  const onOpened = useEffectEvent(async () => {
    // Nobody else's ticket stays in sight.
    setRsvp(null);
    preloadScreen('myTickets');
    void (saved?.answer === 'going' ? findTicket() : load());
  });
  useEffect(() => void onOpened(), [userId]);

  const confirm = async () => {
    if (!userId) return openSignUpForEvent(event.id);
    if (!selected) return;
    if (isKept) {
      setSaved({ answer: 'going' });
      // An answer that waited for a connection was stored after this sheet had read.
      if (rsvp?.status !== 'going') void findTicket();
      return;
    }
    if (!startSaving()) return;
    const isStored = await answer(event, userId, selected, RSVP_MESSAGES.inSheet);
    endSaving();
    // Somebody else may have taken the last place.
    if (!isStored) return void load();
    setSaved({ answer: selected, isNew: true });
    onRsvped?.(event.id, selected);
    if (selected === 'going') void findTicket();
  };

  return {
    places: eventCapacity,
    chosen: selected,
    pick: setPicked,
    isSaving,
    isKept,
    isRefused,
    /** Why the chosen answer cannot be given. */
    obstacle: obstacle(),
    isTooYoung: !!tooYoung && obstacle() === tooYoung,
    confirm: () => void confirm(),
    /** The answer that is stored now; null while there is still something to choose. */
    saved: saved?.answer ?? null,
    /** It was given here and now. */
    isNew: !!saved?.isNew,
    change: () => setSaved(null),
    /** Undefined until the stored answer was read. */
    ticket: rsvp?.status === 'going' ? { rsvp, event } : undefined,
    isTicketLost,
    findTicket: () => void findTicket(),
  };
}

export type RsvpSheetState = ReturnType<typeof useRsvpSheet>;
