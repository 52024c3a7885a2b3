import { useRef, useState } from 'react';
import { isSame } from '../../core/isSame';
import { tell, tellUnsure } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { storeMedia } from '../../data/kit/storeMedia';
import type { Event } from '../../data/records';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import {
  askToDelete,
  askWhichDates,
  deleteEvent,
  followEnd,
  isEnded,
  type WhichDates,
} from '../../eventkit/deleteEvent';
import { eventStore, useEvent } from '../../eventkit/eventStore';
import { readEvent } from '../../eventkit/reads';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { ageFault } from '../checks';
import { dayCount, startingAt } from '../days';
import { HALF_TYPED, isHalfTyped, withOpenSlot } from '../slots';
import { stillTrying } from '../stillTrying';
import { useVenue } from '../useVenue';
import { locateVenue } from '../venue';
import { atPlace, changedColumns, type EditForm, formOf, isMoved, overLatest, withVenue } from './editForm';
import { type EditProblem, editProblem } from './editProblem';
import { cancelEvent, saveEvent } from './eventWrites';
import { atOnePrice } from './onePrice';
import { type OpenTier, tierFault, withTier } from './tiers';
import {
  askAboutSetTimes,
  askToMoveOn,
  askWhichChange,
  concernsSetTimes,
  isNextDay,
  type SetTimes,
} from './whichDates';

type Deed = 'save' | 'cancel' | 'delete';

/** The form over an event that stands, and what its organiser can do with it. */
export function useEditEvent({ event, onUpdated, onDeleted, onSaved, onClose }: DoorProps<'editEvent'>) {
  const userId = useAuth().user?.id;
  const [form, setForm] = useState(() => formOf(event));
  const [openTier, setOpenTier] = useState<OpenTier | null>(null);
  const [cover, setCover] = useState<PickedMedia | null>(null);
  const [busy, setBusy] = useState<Deed | null>(null);
  /** What has to be mended before the changes can be saved; typing answers it. */
  const [problem, setProblem] = useState<EditProblem | null>(null);
  const { id } = event;
  const now = useEvent(event);
  /** What was sent and got no clear answer: it may stand, and whoever takes it back changes it again. */
  const unsure = useRef<Partial<Event>>({});
  /** Asked once: a start that is sent again or taken back finds the set times where the first answer has put them. */
  const setTimes = useRef<SetTimes | null>(null);
  const changesIn = (whole: EditForm, url: string | null) => ({
    ...changedColumns({ ...event, ...unsure.current }, whole, url),
    ...changedColumns(event, whole, url, now),
  });
  // A tier or slot that was typed belongs to what is saved, also when its own button was not pressed.
  const typed = {
    ...form,
    ...(openTier && { tiers: withTier(form.tiers, openTier) }),
    ...withOpenSlot(form),
    slotFormOpen: false,
  };
  const whole = atOnePrice(formOf(event), typed);

  const change = (changes: Partial<EditForm>) => setForm((before) => ({ ...before, ...changes }));
  const set = (changes: Partial<EditForm>) => {
    setProblem(null);
    change(changes);
  };
  const { geocoding } = useVenue(form, {
    set: change,
    fail: ({ errorText }) => tell(errorText, 'error'),
    onFound: ({ fix }) => change(fix),
  });

  const during = async (deed: Deed, run: (author: string) => Promise<void>) => {
    if (!userId || busy) return;
    setBusy(deed);
    try {
      await run(userId);
    } finally {
      setBusy(null);
    }
  };

  /** The position belongs to the words that are saved, also when they were typed just now. */
  const findPlace = async (whole: EditForm): Promise<EditForm> => {
    if (!isMoved(event, whole) || whole.lat !== null) return whole;
    const fix = await locateVenue(whole);
    return fix ? { ...whole, ...fix } : whole;
  };

  const leaveDeleted = () => {
    onDeleted?.(id);
    onSaved?.();
    onClose();
  };

  const save = async () => {
    const found = editProblem(event, form, new Date());
    setProblem(found);
    if (found) return;
    const fault = (openTier && tierFault(openTier)) || (isHalfTyped(form) && HALF_TYPED) || ageFault(form);
    if (fault) return tell(fault, 'error');
    const changes = changesIn(whole, cover?.uri ?? null);
    if (await isNextDay(now, changes.event_date))
      return setProblem({ field: 'date', errorText: 'The next date of this event is on that day already' });
    if (!(await askToMoveOn(now, changes))) return;
    const dates = await askWhichChange(now, changes);
    if (!dates) return;
    if (!setTimes.current && (await concernsSetTimes(now, changes))) {
      setTimes.current = await askAboutSetTimes(changes);
      if (!setTimes.current) return;
    }
    await stillTrying(store(dates));
  };

  const store = async (dates: WhichDates) => {
    let url: string | null = null;
    try {
      url = cover && (await storeMedia('event', cover));
    } catch (error) {
      return tell(`Cover upload failed: ${messageOf(error)}`, 'error');
    }
    const columns = changesIn(overLatest(now, event, await findPlace(whole)), url);
    const { isStored, reason } = await saveEvent(id, columns, dates, setTimes.current === 'move');
    if (!isStored && eventStore.event(id)?.status === 'deleted') {
      void followEnd(id, 'deleted');
      tell('This event was deleted meanwhile.');
      return leaveDeleted();
    }
    if (!isStored) {
      if (!reason) unsure.current = { ...unsure.current, ...columns };
      if (isStored === undefined && !reason) return tellUnsure('Your changes may not be saved yet');
      return tell(reason ? `Failed to save changes: ${reason}` : 'Failed to save changes', 'error');
    }
    FeedManager.invalidate(id);
    const others = now.next_event_id ? ' The next date has a page of its own and stays as it is.' : '';
    // A programme that is changed together with the hour stays as it was typed.
    const sets = columns.event_time && columns.schedule ? ' Check its set times too.' : '';
    tell(`Event updated!${sets}${others}`, 'success');
    onUpdated?.({ ...event, ...columns } as Event);
    onSaved?.();
    onClose();
    void readEvent(id);
  };

  const cancel = async (author: string, dates: WhichDates) => {
    const outcome = await cancelEvent(id, author, dates);
    const isOff = !!outcome || (await isEnded(id, 'cancelled'));
    if (isOff === undefined) return tellUnsure('It may not be cancelled yet');
    if (!isOff) return tell('Could not cancel event', 'error');
    void followEnd(id, 'cancelled');
    // One that took place stands, also when its host ends those to come.
    void readEvent(id);
    if (outcome === 'told') tell('Event cancelled — attendees notified');
    else if (outcome) tell('Event cancelled, but its guests could not be told', 'warning');
    else tell('Event cancelled');
    onSaved?.();
    onClose();
  };

  const remove = async (dates: WhichDates) => {
    if (!(await deleteEvent(id, dates))) return;
    tell('Event deleted');
    leaveDeleted();
  };

  return {
    form,
    isCancelled: now.status === 'cancelled',
    set,
    openTier,
    setOpenTier,
    problem,
    setVenue: (address: string) => set(atPlace(event, withVenue(event, form, address))),
    setCity: (city: string) => set(atPlace(event, { ...form, city })),
    setStart: (hour: number, minute: number) =>
      set(startingAt(form, hour, minute, dayCount(event.event_date, event.end_date))),
    cover: cover?.uri ?? null,
    async pickCover() {
      const picked = await pickMedia({ crop: [16, 9], quality: 0.85 });
      if (!picked) tell('Photo library permission required', 'error');
      else if (picked[0]) setCover(picked[0]);
    },
    geocoding,
    busy,
    // The position is found without anybody's doing.
    isUnsaved: !busy && (!!cover || !isSame(whole, { ...formOf(event), lat: form.lat, lon: form.lon })),
    save: () => void during('save', save),
    async askToCancel() {
      const dates = await askWhichDates(now, {
        title: 'Cancel Event',
        message: `Cancel "${event.title}"? All Ravazu who liked or RSVP'd will be notified.`,
        action: 'Cancel Event',
        cancel: 'Keep Event',
        danger: true,
      });
      if (dates) await during('cancel', (author) => cancel(author, dates));
    },
    async askToDelete() {
      const dates = await askToDelete(now);
      if (dates) await during('delete', () => remove(dates));
    },
  };
}
