import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useLatest } from '../../core/hooks/useLatest';
import { useNow } from '../../core/hooks/useMinute';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { OfflineTickets } from '../../data/events/door/offlineTickets';
import { closedReason } from '../../data/events/eventHours';
import { useStoredViewerStatus } from '../../eventkit/eventStore';
import { saveRsvp } from '../../eventkit/rsvp/rsvpActions';
import { type ActiveRsvpStatus, RSVP_MESSAGES } from '../../eventkit/rsvp/rsvpOptions';
import { useAgeRefusal } from '../../eventkit/rsvp/useAgeRefusal';
import { openSignUpForEvent } from '../../eventkit/signInForEvent';
import { preloadScreen, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { useUnsentRsvp } from '../useUnsentRsvp';
import { readOwnRsvp } from './readOwnRsvp';
import { OWN_EVENT_REFUSAL } from './rsvpTexts';

type StoredRsvp = NonNullable<Awaited<ReturnType<typeof readOwnRsvp>>>;

/** Manages the state of the RSVP sheet: selecting, saving and the resulting ticket. */
export function useRsvpSheet({ event, onRsvped, showTicket }: Omit<ScreenProps<'rsvp'>, 'onClose'>) {
  const userId = useAuth().user?.id;
  const [pickedStatus, setPickedStatus] = useState<ActiveRsvpStatus | null>(null);
  const [rsvp, setRsvp] = useState<StoredRsvp | null>(null);
  const ageRefusal = useAgeRefusal(event);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [saved, setSaved] = useState<{ answer: ActiveRsvpStatus; isNew?: boolean } | null>(
    showTicket ? { answer: 'going' } : null,
  );
  const [isTicketLost, setTicketLost] = useState(false);
  const start = useLatest();

  const eventCapacity = capacityStatusOf(event);
  // Preselect the saved RSVP.
  const storedStatus = useStoredViewerStatus(event.id).rsvp as ActiveRsvpStatus | null;
  const isGoing = storedStatus === 'going';
  // The RSVP was removed on another device or by the event's team, so the ticket is no longer valid.
  const [wasGoing, setWasGoing] = useState(isGoing);
  if (wasGoing !== isGoing) {
    setWasGoing(isGoing);
    if (saved?.answer === 'going' && !isGoing) {
      setSaved(null);
      setPickedStatus(null);
    }
  }
  const unsentStatus = useUnsentRsvp(event.id, userId ?? null);
  const selected = pickedStatus ?? unsentStatus ?? storedStatus;
  /** Nothing to save: the user is going already and only opens the ticket. */
  const isUnchanged = selected === 'going' && isGoing && (unsentStatus ?? 'going') === 'going';
  /** "Going" is selected, but the event is full. */
  const isFull = selected === 'going' && !isGoing && eventCapacity.isSoldOut;

  const closedText = useNow((now) => closedReason(event, now));
  const refusalReason = () => {
    if (userId && event.author_id === userId) return OWN_EVENT_REFUSAL;
    if (!selected || selected === 'not_going') return null;
    return closedText ?? (isUnchanged ? null : (ageRefusal ?? (isFull ? RSVP_MESSAGES.inSheet.full : null)));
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
    // Remove the previous user's ticket.
    setRsvp(null);
    preloadScreen('myTickets');
    void (saved?.answer === 'going' ? findTicket() : load());
  });
  useEffect(() => void onOpened(), [userId]);

  const confirm = async () => {
    if (!userId) return openSignUpForEvent(event.id);
    if (!selected) return;
    if (isUnchanged) {
      setSaved({ answer: 'going' });
      // A queued RSVP may have been sent after this sheet read the old one.
      if (rsvp?.status !== 'going') void findTicket();
      return;
    }
    if (!startSaving()) return;
    const isStored = await saveRsvp(event, userId, selected, RSVP_MESSAGES.inSheet);
    endSaving();
    // The last spot may have just been taken.
    if (!isStored) return void load();
    setSaved({ answer: selected, isNew: true });
    onRsvped?.(event.id, selected);
    if (selected === 'going') void findTicket();
  };

  return {
    capacityStatus: eventCapacity,
    selected,
    pick: setPickedStatus,
    isSaving,
    isUnchanged,
    isFull,
    /** Reason why the selected RSVP isn't possible. */
    refusalReason: refusalReason(),
    isTooYoung: !!ageRefusal && refusalReason() === ageRefusal,
    confirm: () => void confirm(),
    /** The saved RSVP, or null while the user is choosing. */
    saved: saved?.answer ?? null,
    /** True if the RSVP was saved in this sheet. */
    isNew: !!saved?.isNew,
    change: () => setSaved(null),
    /** Undefined until the RSVP has loaded, and for users who aren't going. */
    ticket: rsvp?.status === 'going' ? { rsvp, event } : undefined,
    isTicketLost,
    findTicket: () => void findTicket(),
  };
}

export type RsvpSheetState = ReturnType<typeof useRsvpSheet>;
