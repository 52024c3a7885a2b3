import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useLatest } from '../../core/hooks/useLatest';
import { useNow } from '../../core/hooks/useMinute';
import { capacityStatus } from '../../data/events/door/capacityManager';
import { KeptTickets } from '../../data/events/door/keptTickets';
import { whyClosed } from '../../data/events/eventHours';
import { answer } from '../../eventkit/answer/answering';
import { ANSWER_WORDS, type Answer } from '../../eventkit/answer/answers';
import { useAgeRefusal } from '../../eventkit/answer/useAgeRefusal';
import { useMarks } from '../../eventkit/eventStore';
import { signUpFor } from '../../eventkit/signInFor';
import { type DoorProps, prepareDoor } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { useHeldAnswer } from '../useHeldAnswer';
import { OWN_EVENT } from './choices';
import { readAnswer } from './readAnswer';

type Stored = NonNullable<Awaited<ReturnType<typeof readAnswer>>>;

/** Choosing an answer, storing it, and the ticket that comes of it. */
export function useRsvp({ event, onRsvped, showTicket }: Omit<DoorProps<'rsvp'>, 'onClose'>) {
  const userId = useAuth().user?.id;
  const [picked, setPicked] = useState<Answer | null>(null);
  const [rsvp, setRsvp] = useState<Stored | null>(null);
  const tooYoung = useAgeRefusal(event);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [saved, setSaved] = useState<{ answer: Answer; isNew?: boolean } | null>(
    showTicket ? { answer: 'going' } : null,
  );
  const [isTicketLost, setTicketLost] = useState(false);
  const start = useLatest();

  const places = capacityStatus(event);
  // An answer given before is shown as the one that holds.
  const before = useMarks(event.id).answer as Answer | null;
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
  const held = useHeldAnswer(event.id, userId ?? null);
  const chosen = picked ?? held ?? before;
  /** Nothing changes: who is going only looks at the ticket again. */
  const isKept = chosen === 'going' && isGoing && (held ?? 'going') === 'going';
  /** Going is chosen, but the last place is taken. */
  const isRefused = chosen === 'going' && !isGoing && places.isSoldOut;

  const closed = useNow((now) => whyClosed(event, now));
  const obstacle = () => {
    if (userId && event.author_id === userId) return OWN_EVENT;
    if (!chosen || chosen === 'not_going') return null;
    return closed ?? (isKept ? null : (tooYoung ?? (isRefused ? ANSWER_WORDS.inSheet.full : null)));
  };

  const load = async () => {
    const isLatest = start();
    const read = userId ? await readAnswer(event.id, userId) : undefined;
    if (read !== undefined && isLatest()) setRsvp(read);
    return read;
  };
  const findTicket = async () => {
    setTicketLost(false);
    const kept = userId ? await KeptTickets.find(userId, event.id) : null;
    if (kept) setRsvp((now) => now ?? { tier_id: null, ...kept.rsvp, status: 'going' });
    const read = await load();
    if (read !== undefined || !kept) setTicketLost(read?.status !== 'going');
  };
  const onOpened = useEffectEvent(async () => {
    // Nobody else's ticket stays in sight.
    setRsvp(null);
    prepareDoor('myTickets');
    void (saved?.answer === 'going' ? findTicket() : load());
  });
  useEffect(() => void onOpened(), [userId]);

  const confirm = async () => {
    if (!userId) return signUpFor(event.id);
    if (!chosen) return;
    if (isKept) {
      setSaved({ answer: 'going' });
      // An answer that waited for a connection was stored after this sheet had read.
      if (rsvp?.status !== 'going') void findTicket();
      return;
    }
    if (!startSaving()) return;
    const isStored = await answer(event, userId, chosen, ANSWER_WORDS.inSheet);
    endSaving();
    // Somebody else may have taken the last place.
    if (!isStored) return void load();
    setSaved({ answer: chosen, isNew: true });
    onRsvped?.(event.id, chosen);
    if (chosen === 'going') void findTicket();
  };

  return {
    places,
    chosen,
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

export type Rsvp = ReturnType<typeof useRsvp>;
