import { useReducer, useRef, useState } from 'react';
import { useBusy } from '../core/hooks/useBusy';
import { useDraft } from '../core/hooks/useDraft';
import { useUnmountSignal } from '../core/hooks/useUnmountSignal';
import { newId } from '../core/text/ids';
import { isUuid } from '../core/text/sanitize';
import { showToast } from '../core/toast';
import { FeedManager } from '../data/events/feeds/feedManager';
import { insertOneEvent, isEventIdTaken } from '../data/events/postedEvents';
import type { Event, MediaFile } from '../data/records';
import { findMovedFile } from '../device/files/readFile';
import type { LocationFix } from '../device/place/locationService';
import { promptForMissingBirthday } from '../eventkit/rsvp/ageLimitPrompts';
import type { ScreenProps } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { announceNewEvent, rewardHost } from './afterPosting';
import { toEventRow } from './eventRow';
import { fillFromText } from './fillFormFromText';
import { locateVenue, venueQuery } from './geocodeVenue';
import { restoreDraft, toPostDraft } from './postDraft';
import { eventSaveProblem, mediaUploadProblem, NOT_POSTED_MESSAGE, tourSaveProblem } from './postErrors';
import { INITIAL_POST_EVENT_STATE, postEventReducer } from './postEventReducer';
import { usePosterScan } from './poster/usePosterScan';
import type { FormMediaItem, PostForm } from './postForm';
import {
  detailsProblem,
  type FormProblem,
  type PostStep,
  postProblem,
  unfinishedInputProblem,
} from './postProblems';
import { addOpenSlot } from './scheduleSlots';
import { saveTour } from './tour/saveTour';
import { stopLabel } from './tour/tourStops';
import { uploadAllMedia } from './uploadAllMedia';
import { useVenueLocation } from './useVenueLocation';
import { withSlowNotice } from './withSlowNotice';

const isUploaded = (item: FormMediaItem): item is FormMediaItem & { url: string } => !!item.url;

/** Returns the state and actions of the three-step form: draft, uploads and posting. */
export function usePostEvent({ onCreated, onPostSuccess, onClose }: ScreenProps<'postEvent'>) {
  const { user, profile } = useAuth();
  const userId = user?.id;
  const [state, dispatch] = useReducer(postEventReducer, INITIAL_POST_EVENT_STATE);
  /** Saved with the draft, so that a retry after a lost response doesn't post the event twice. */
  const [id, setId] = useState(newId);
  /** Current upload and its progress from 0 to 1, or null. */
  const [uploading, setUploading] = useState<{ place: number; progress: number } | null>(null);
  const [, startPosting, endPosting] = useBusy();
  const [tourProgress, setTourProgress] = useState('');
  /** Id this form has already sent. If an event with this id exists, this form has created it. */
  const sentId = useRef('');
  /** First stored stop of the tour, kept across retries. */
  const firstStop = useRef<Event>(undefined);
  const createUnmountSignal = useUnmountSignal();
  const [pasteOpen, setPasteOpen] = useState(false);
  const [pasteText, setPasteText] = useState('');
  const { form, step } = state;

  const set = (changes: Partial<PostForm>) => dispatch({ type: 'change', changes });
  const fail = (problem: FormProblem) => dispatch({ type: 'fail', problem });
  const goToStep = (next: PostStep) => dispatch({ type: 'go', step: next });

  const startOver = () => {
    setId(newId());
    dispatch({ type: 'reset' });
  };

  const { clearDraft } = useDraft(
    userId ? `draft:event:${userId}` : null,
    () => ({ ...toPostDraft(form), id }),
    async (draft: Record<string, unknown>) => {
      const changes = restoreDraft(draft);
      if (!changes) return;
      dispatch({ type: 'restore', changes });
      const savedId = isUuid(draft.id) ? draft.id : null;
      if (savedId) setId(savedId);
      // Browsers lose picked files when the page is reloaded. Check after the restore, since the user may
      // pick new ones in the meantime.
      const items = changes.mediaItems ?? [];
      const fileUris = await Promise.all(items.map(({ url, uri }) => (url ? uri : findMovedFile(uri))));
      const availableItems = items.flatMap((item, index) =>
        fileUris[index] ? { ...item, uri: fileUris[index] } : [],
      );
      if (
        availableItems.some(({ uri }, index) => uri !== items[index].uri) ||
        availableItems.length < items.length
      )
        set({ mediaItems: availableItems });
      if (availableItems.length < items.length)
        showToast('Your draft is back, but its photos have to be picked again.');
      const postedEvent = savedId && (await FeedManager.fetchSingle(savedId));
      if (!postedEvent) return;
      startOver();
      showToast(`${postedEvent.title} is out there already.`);
    },
  );

  const venue = useVenueLocation(form, {
    set,
    fail,
    onFound: (fileUris) => dispatch({ type: 'located', ...fileUris }),
  });

  const scan = usePosterScan(form, { dispatch, fail, onPaste: () => setPasteOpen(true) });

  const findVenuePosition = async () => {
    if (form.lat !== null && form.lon !== null) return { lat: form.lat, lon: form.lon };
    const fix = await locateVenue(form);
    if (fix) dispatch({ type: 'located', for: venueQuery(form), fix });
    return fix;
  };

  const handlePosted = (author: string, event: Event | undefined, missing: number) => {
    const count = form.mediaItems.length;
    rewardHost(author);
    clearDraft();
    if (event) onCreated?.(event);
    onPostSuccess?.();
    onClose();
    if (missing)
      showToast(
        `${missing} of ${count} files failed to upload — posting with ${count - missing} file(s).`,
        'warning',
      );
    else showToast(`${form.title.trim()} is out there! 👑`, 'success');
    void promptForMissingBirthday(profile);
  };

  const sendTour = async (author: string, media: MediaFile[], missingFiles: number, signal: AbortSignal) => {
    const {
      posted: postedEvent,
      missing,
      isSeriesStored,
      refusal,
    } = await saveTour(form, {
      authorId: author,
      media,
      signal,
      onStop: (place, count) => setTourProgress(`Saving stop ${place}/${count}…`),
      onStored: (stop, storedAs) => dispatch({ type: 'stopStored', id: stop, storedAs }),
    });
    for (const { event, position } of postedEvent) announceNewEvent(event, author, position);
    if (firstStop.current?.series_id !== form.tourId) firstStop.current = postedEvent[0]?.event;
    const hasStoredStops = postedEvent.length > 0 || form.tourStops.some(({ storedAs }) => storedAs);
    if (missing.length || !isSeriesStored) {
      const problem = tourSaveProblem(hasStoredStops ? missing.map(stopLabel) : null, refusal);
      return signal.aborted ? showToast(problem.errorText, 'warning') : fail(problem);
    }
    if (signal.aborted) return;
    handlePosted(author, firstStop.current, missingFiles);
  };

  const send = async (author: string, skipsFailedUploads: boolean, signal: AbortSignal) => {
    const items = skipsFailedUploads
      ? form.mediaItems
      : await uploadAllMedia(form.mediaItems, {
          onProgress: (place, progress) => setUploading({ place, progress }),
          onDone: (uri, result) => dispatch({ type: 'uploaded', uri, result }),
          signal,
        });
    setUploading(null);
    // The user closed the sheet during the upload: keep the draft and don't post in the background.
    if (signal.aborted) return showToast(NOT_POSTED_MESSAGE, 'warning');
    const problem = skipsFailedUploads ? null : mediaUploadProblem(items);
    if (problem) return fail(problem);

    const uploadedItems = items.filter(isUploaded);
    const media: MediaFile[] = uploadedItems.map(({ url, type }) => ({ url, type }));
    const missing = items.length - uploadedItems.length;
    if (form.isTour) return sendTour(author, media, missing, signal);
    const rowAt = (position: LocationFix | null) =>
      toEventRow(form, { id, authorId: author, media, position });
    // Another tab with the same draft may already have posted it.
    const isIdTaken = sentId.current !== id && (await isEventIdTaken({ ...rowAt(null), id }));
    const position = await findVenuePosition();
    if (signal.aborted) return showToast(NOT_POSTED_MESSAGE, 'warning');
    sentId.current = isIdTaken ? newId() : id;
    setId(sentId.current);
    const event = await insertOneEvent({ ...rowAt(position), id: sentId.current });
    announceNewEvent(event, author, position);
    handlePosted(author, event, missing);
  };

  const handlePost = async (skipsFailedUploads = false) => {
    const problem = postProblem(form, userId, new Date());
    if (problem || !userId) return fail(problem!);
    if (!startPosting()) return;
    const signal = createUnmountSignal();
    dispatch({ type: 'posting', isPosting: true });
    try {
      await withSlowNotice(send(userId, skipsFailedUploads, signal));
    } catch (error) {
      const saveProblem = eventSaveProblem(error);
      if (!signal.aborted) fail(saveProblem);
      else showToast(saveProblem.errorText, 'error');
    }
    setUploading(null);
    setTourProgress('');
    endPosting();
    dispatch({ type: 'posting', isPosting: false });
  };

  return {
    ...state,
    ...venue,
    ...scan,
    set,
    fail,
    pasteOpen,
    setPasteOpen,
    pasteText,
    setPasteText,
    pasteAndFill: () => dispatch({ type: 'fill', ...fillFromText(form, pasteText) }),
    /**
     * Returns whether these fields still contain the pasted text's values; their labels show a check mark.
     */
    isFilled: (...fields: (keyof PostForm)[]) =>
      fields.some((field) => state.filled.includes(field)) || undefined,
    setStartDate: (day: string) => dispatch({ type: 'startDate', day }),
    setEndDate: (day: string) => dispatch({ type: 'endDate', day }),
    uploading,
    tourProgress,
    /** If only some uploads failed, the event can be posted without them. */
    canSkipFailedUploads: form.mediaItems.some(isUploaded) && form.mediaItems.some(({ problem }) => problem),
    back: () => step > 1 && goToStep((step - 1) as PostStep),
    next() {
      const problem = step === 1 ? detailsProblem(form) : unfinishedInputProblem(form);
      if (problem) return fail(problem);
      // Include a slot the user typed without pressing its button.
      if (step === 2) set(addOpenSlot(form));
      if (step < 3) goToStep((step + 1) as PostStep);
    },
    startOver,
    handlePost: () => void handlePost(),
    postWithoutFailedUploads: () => void handlePost(true),
  };
}

export type PostEventForm = ReturnType<typeof usePostEvent>;
