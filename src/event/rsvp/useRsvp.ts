import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { capacityStatus } from '../../data/events/capacityManager';
import { KeptTickets } from '../../data/events/keptTickets';
import { RSVPManager } from '../../data/events/rsvpManager';
import { whyClosed } from '../../data/events/whyClosed';
import { type DoorProps, openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { ageRefusal } from '../ageRefusal';
import { prepareQrCode } from '../tickets/TicketQr';
import { type Choice, OWN_EVENT, SOLD_OUT } from './choices';
import { readAnswer } from './readAnswer';

type Known = Partial<NonNullable<Awaited<ReturnType<typeof readAnswer>>>>;

/** Choosing an answer, storing it, and the ticket that comes of it. */
export function useRsvp({ event, onRsvped, showTicket }: Omit<DoorProps<'rsvp'>, 'onClose'>) {
  const userId = useAuth().user?.id;
  const [picked, setPicked] = useState<Choice | null>(null);
  const [known, setKnown] = useState<Known>({});
  const [tooYoung, setTooYoung] = useState<string | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [saved, setSaved] = useState<Choice | null>(showTicket ? 'going' : null);
  const [isTicketLost, setTicketLost] = useState(false);
  const start = useLatest();

  const { answer, places = capacityStatus(event) } = known;
  const isGoing = answer?.status === 'going';
  // An answer given before is shown as the one that holds.
  const before = answer?.status === 'cancelled' ? null : ((answer?.status as Choice | undefined) ?? null);
  const chosen = picked ?? before;
  /** Nothing changes: who is going only looks at the ticket again. */
  const isKept = chosen === 'going' && isGoing;
  /** Going is chosen, but the last place is taken. */
  const isRefused = chosen === 'going' && !isGoing && places.isSoldOut;

  const obstacle = () => {
    if (userId && event.author_id === userId) return OWN_EVENT;
    if (!chosen || chosen === 'not_going') return null;
    return whyClosed(event) ?? (isRefused ? SOLD_OUT : isKept ? null : tooYoung);
  };

  const load = async () => {
    const isLatest = start();
    const read = userId ? await readAnswer(event.id, userId) : undefined;
    if (read && isLatest()) setKnown(read);
    return read;
  };
  const findTicket = async () => {
    setTicketLost(false);
    const kept = userId ? await KeptTickets.find(userId, event.id) : null;
    if (kept) setKnown((now) => ({ answer: { ...kept.rsvp, status: 'going' }, ...now }));
    const read = await load();
    if (read || !kept) setTicketLost(read?.answer?.status !== 'going');
  };
  const onOpened = useEffectEvent(async () => {
    prepareQrCode();
    void (showTicket ? findTicket() : load());
    if (userId) setTooYoung(await ageRefusal(userId, event));
  });
  useEffect(() => void onOpened(), [userId]);

  /** Answers why the choice was not stored, else null. */
  const store = async (user: string, status: Choice) => {
    const refused = status === 'not_going' ? null : await ageRefusal(user, event);
    if (refused) return refused;
    try {
      if (await RSVPManager.upsert(event.id, user, status)) return null;
    } catch (error) {
      return messageOf(error);
    }
    // Somebody else may have taken the last place.
    const isFull = status === 'going' && (await load())?.places.isSoldOut;
    return isFull ? SOLD_OUT : 'Could not save RSVP. Try again.';
  };

  const confirm = async () => {
    if (!userId) return void openSignIn();
    if (!chosen) return;
    if (isKept) return setSaved('going');
    setSaving(true);
    const problem = await store(userId, chosen);
    setSaving(false);
    if (problem) return tell(problem, 'error');
    setSaved(chosen);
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
    confirm: () => void confirm(),
    /** The answer that is stored now; null while there is still something to choose. */
    saved,
    /** Undefined until the stored answer was read. */
    ticket: isGoing ? { rsvp: answer, event } : undefined,
    isTicketLost,
    findTicket: () => void findTicket(),
  };
}

export type Rsvp = ReturnType<typeof useRsvp>;
