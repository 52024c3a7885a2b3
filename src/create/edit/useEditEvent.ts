import { useRef, useState } from 'react';
import { isEqual } from '../../core/isEqual';
import { messageOf } from '../../core/text/mask';
import { showToast, showUnconfirmedToast } from '../../core/toast';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { storeMedia } from '../../data/kit/storeMedia';
import type { Event } from '../../data/records';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import {
  afterEventEnded,
  deleteEvent,
  hasEventStatus,
  type OccurrenceScope,
  promptForOccurrences,
  promptToDeleteEvent,
} from '../../eventkit/deleteEvent';
import { readEvent } from '../../eventkit/eventReads';
import { eventStore, useEvent } from '../../eventkit/eventStore';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { changeStartTime, countDays } from '../eventTimes';
import { locateVenue } from '../geocodeVenue';
import { ageRangeProblem } from '../postProblems';
import { addOpenSlot, hasUnfinishedSlot, UNFINISHED_SLOT_MESSAGE } from '../scheduleSlots';
import { useVenueLocation } from '../useVenueLocation';
import { withSlowNotice } from '../withSlowNotice';
import {
  affectsSetTimes,
  chooseAffectedDates,
  chooseSetTimesChange,
  confirmReschedule,
  isNextOccurrenceOn,
  type SetTimesChoice,
} from './affectedDates';
import {
  changedColumns,
  changeVenue,
  type EditForm,
  isVenueChanged,
  mergeLatestEvent,
  positionForVenue,
  toEditForm,
} from './editForm';
import { type EditProblem, findEditProblem } from './editProblem';
import { cancelEvent, saveEvent } from './eventWrites';
import { syncTierPrices } from './syncTierPrices';
import { applyTierForm, type TierFormValues, tierProblem } from './tierForm';

type EditAction = 'save' | 'cancel' | 'delete';

/** Returns the state and actions of the form for an existing event. */
export function useEditEvent({ event, onUpdated, onDeleted, onSaved, onClose }: ScreenProps<'editEvent'>) {
  const userId = useAuth().user?.id;
  const [form, setForm] = useState(() => toEditForm(event));
  const [openTier, setOpenTier] = useState<TierFormValues | null>(null);
  const [cover, setCover] = useState<PickedMedia | null>(null);
  const [busy, setBusy] = useState<EditAction | null>(null);
  /** Problem that prevents saving; cleared by typing. */
  const [problem, setProblem] = useState<EditProblem | null>(null);
  const { id } = event;
  const now = useEvent(event);
  /** Changes sent without a clear response. They may be stored, so reverting them needs another write. */
  const unconfirmedChanges = useRef<Partial<Event>>({});
  /** The choice is made only once: after a retry or revert, the set times may already have moved. */
  const setTimes = useRef<SetTimesChoice | null>(null);
  const changesIn = (syncedForm: EditForm, url: string | null) => ({
    ...changedColumns({ ...event, ...unconfirmedChanges.current }, syncedForm, url),
    ...changedColumns(event, syncedForm, url, now),
  });
  // Includes a tier or slot the user entered without pressing its own button.
  const editedForm = {
    ...form,
    ...(openTier && { tiers: applyTierForm(form.tiers, openTier) }),
    ...addOpenSlot(form),
    slotFormOpen: false,
  };
  const syncedForm = syncTierPrices(toEditForm(event), editedForm);

  const change = (changes: Partial<EditForm>) => setForm((before) => ({ ...before, ...changes }));
  const set = (changes: Partial<EditForm>) => {
    setProblem(null);
    change(changes);
  };
  const { geocoding } = useVenueLocation(form, {
    set: change,
    fail: ({ errorText }) => showToast(errorText, 'error'),
    onFound: ({ fix }) => change(fix),
  });

  const runAction = async (action: EditAction, run: (author: string) => Promise<void>) => {
    if (!userId || busy) return;
    setBusy(action);
    try {
      await run(userId);
    } finally {
      setBusy(null);
    }
  };

  /** Geocodes the venue before saving if it has just been typed. */
  const findPlace = async (syncedForm: EditForm): Promise<EditForm> => {
    if (!isVenueChanged(event, syncedForm) || syncedForm.lat !== null) return syncedForm;
    const fix = await locateVenue(syncedForm);
    return fix ? { ...syncedForm, ...fix } : syncedForm;
  };

  const leaveDeleted = () => {
    onDeleted?.(id);
    onSaved?.();
    onClose();
  };

  const save = async () => {
    const foundProblem = findEditProblem(event, form, new Date());
    setProblem(foundProblem);
    if (foundProblem) return;
    const validationError =
      (openTier && tierProblem(openTier)) ||
      (hasUnfinishedSlot(form) && UNFINISHED_SLOT_MESSAGE) ||
      ageRangeProblem(form);
    if (validationError) return showToast(validationError, 'error');
    const changes = changesIn(syncedForm, cover?.uri ?? null);
    if (await isNextOccurrenceOn(now, changes.event_date))
      return setProblem({ field: 'date', errorText: 'The next date of this event is on that day already' });
    if (!(await confirmReschedule(now, changes))) return;
    const dates = await chooseAffectedDates(now, changes);
    if (!dates) return;
    if (!setTimes.current && (await affectsSetTimes(now, changes))) {
      setTimes.current = await chooseSetTimesChange(changes);
      if (!setTimes.current) return;
    }
    await withSlowNotice(store(dates));
  };

  const store = async (dates: OccurrenceScope) => {
    let url: string | null = null;
    try {
      url = cover && (await storeMedia('event', cover));
    } catch (error) {
      return showToast(`Cover upload failed: ${messageOf(error)}`, 'error');
    }
    const columns = changesIn(mergeLatestEvent(now, event, await findPlace(syncedForm)), url);
    const { isStored, reason } = await saveEvent(id, columns, dates, setTimes.current === 'move');
    if (!isStored && eventStore.event(id)?.status === 'deleted') {
      void afterEventEnded(id, 'deleted');
      showToast('This event was deleted meanwhile.');
      return leaveDeleted();
    }
    if (!isStored) {
      if (!reason) unconfirmedChanges.current = { ...unconfirmedChanges.current, ...columns };
      if (isStored === undefined && !reason) return showUnconfirmedToast('Your changes may not be saved yet');
      return showToast(reason ? `Failed to save changes: ${reason}` : 'Failed to save changes', 'error');
    }
    FeedManager.invalidate(id);
    const nextDateNote = now.next_event_id ? ' The next date has a page of its own and stays as it is.' : '';
    // If the programme changes with the start time, its set times stay as typed.
    const setTimesHint = columns.event_time && columns.schedule ? ' Check its set times too.' : '';
    showToast(`Event updated!${setTimesHint}${nextDateNote}`, 'success');
    onUpdated?.({ ...event, ...columns } as Event);
    onSaved?.();
    onClose();
    void readEvent(id);
  };

  const cancel = async (author: string, dates: OccurrenceScope) => {
    const outcome = await cancelEvent(id, author, dates);
    const isCancelledNow = !!outcome || (await hasEventStatus(id, 'cancelled'));
    if (isCancelledNow === undefined) return showUnconfirmedToast('It may not be cancelled yet');
    if (!isCancelledNow) return showToast('Could not cancel event', 'error');
    void afterEventEnded(id, 'cancelled');
    // Reload: past dates remain when the host cancels the future ones.
    void readEvent(id);
    if (outcome === 'notified') showToast('Event cancelled — attendees notified');
    else if (outcome) showToast('Event cancelled, but its guests could not be notified', 'warning');
    else showToast('Event cancelled');
    onSaved?.();
    onClose();
  };

  const remove = async (dates: OccurrenceScope) => {
    if (!(await deleteEvent(id, dates))) return;
    showToast('Event deleted');
    leaveDeleted();
  };

  return {
    form,
    isCancelled: now.status === 'cancelled',
    set,
    openTier,
    setOpenTier,
    problem,
    setVenue: (address: string) => set(positionForVenue(event, changeVenue(event, form, address))),
    setCity: (city: string) => set(positionForVenue(event, { ...form, city })),
    setStart: (hour: number, minute: number) =>
      set(changeStartTime(form, hour, minute, countDays(event.event_date, event.end_date))),
    cover: cover?.uri ?? null,
    async pickCover() {
      const pickedMedia = await pickMedia({ crop: [16, 9], quality: 0.85 });
      if (!pickedMedia) showToast('Photo library permission required', 'error');
      else if (pickedMedia[0]) setCover(pickedMedia[0]);
    },
    geocoding,
    busy,
    // Ignore the position: it is geocoded automatically.
    isUnsaved:
      !busy && (!!cover || !isEqual(syncedForm, { ...toEditForm(event), lat: form.lat, lon: form.lon })),
    save: () => void runAction('save', save),
    async askToCancel() {
      const dates = await promptForOccurrences(now, {
        title: 'Cancel Event',
        message: `Cancel "${event.title}"? All Ravazu who liked or RSVP'd will be notified.`,
        action: 'Cancel Event',
        cancel: 'Keep Event',
        danger: true,
      });
      if (dates) await runAction('cancel', (author) => cancel(author, dates));
    },
    async askToDelete() {
      const dates = await promptToDeleteEvent(now);
      if (dates) await runAction('delete', () => remove(dates));
    },
  };
}
