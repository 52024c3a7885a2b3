import { useReducer, useRef, useState } from 'react';
import { useBusy } from '../core/hooks/useBusy';
import { useDraft } from '../core/hooks/useDraft';
import { useWhileOpen } from '../core/hooks/useWhileOpen';
import { tell } from '../core/tell';
import { isUuid } from '../core/text/cleaning';
import { newId } from '../core/text/ids';
import { FeedManager } from '../data/events/feeds/feedManager';
import { insertOneEvent, isAnotherEvent } from '../data/events/postedEvents';
import type { Event, MediaItem } from '../data/records';
import { findFile } from '../device/files/readFile';
import type { LocationFix } from '../device/place/locationService';
import { askForMissingBirthday } from '../eventkit/answer/tellTooYoung';
import type { DoorProps } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import { rewardHost, spread } from './afterPosting';
import { detailsProblem, halfTypedProblem, type Problem, postProblem, type Step } from './checks';
import { draftOf, restoreDraft } from './draft';
import { eventRow } from './eventRow';
import { fillFromText } from './fillFromText';
import type { PickedItem, PostForm } from './form';
import { NOT_SENT, saveProblem, tourSaveProblem, uploadProblem } from './notPosted';
import { useScan } from './poster/useScan';
import { OPENING, sheetReducer } from './sheet';
import { withOpenSlot } from './slots';
import { stillTrying } from './stillTrying';
import { saveTour } from './tour/saveTour';
import { stopName } from './tour/stops';
import { uploadAllMedia } from './uploadAllMedia';
import { useVenue } from './useVenue';
import { locateVenue, venueText } from './venue';

const isStored = (item: PickedItem): item is PickedItem & { url: string } => !!item.url;

/** The form behind the three steps, its draft, and posting it. */
export function usePostEvent({ onCreated, onPostSuccess, onClose }: DoorProps<'postEvent'>) {
  const { user, profile } = useAuth();
  const userId = user?.id;
  const [state, dispatch] = useReducer(sheetReducer, OPENING);
  /** Kept with the draft: what arrived without an answer is not posted a second time. */
  const [id, setId] = useState(newId);
  /** Which upload is on its way, and how much of it has left, from 0 to 1; null while there is none. */
  const [uploading, setUploading] = useState<{ place: number; part: number } | null>(null);
  const [, startPosting, endPosting] = useBusy();
  const [tourProgress, setTourProgress] = useState('');
  /** The id under which this form has sent the event: what stands there is its own. */
  const sentAs = useRef('');
  /** The tour's first stop that arrived, also when others needed a second try. */
  const firstStop = useRef<Event>(undefined);
  const whileOpen = useWhileOpen();
  const [pasteOpen, setPasteOpen] = useState(false);
  const [pasteText, setPasteText] = useState('');
  const { form, step } = state;

  const set = (changes: Partial<PostForm>) => dispatch({ type: 'change', changes });
  const fail = (problem: Problem) => dispatch({ type: 'fail', problem });
  const go = (next: Step) => dispatch({ type: 'go', step: next });

  const startOver = () => {
    setId(newId());
    dispatch({ type: 'reset' });
  };

  const { clearDraft } = useDraft(
    userId ? `draft:event:${userId}` : null,
    () => ({ ...draftOf(form), id }),
    async (draft: Record<string, unknown>) => {
      const changes = restoreDraft(draft);
      if (!changes) return;
      dispatch({ type: 'restore', changes });
      const before = isUuid(draft.id) ? draft.id : null;
      if (before) setId(before);
      // Files that were picked may be gone since: a browser forgets them with its page. On a slow line others are picked
      // before the backend answers.
      const items = changes.mediaItems ?? [];
      const found = await Promise.all(items.map(({ url, uri }) => (url ? uri : findFile(uri))));
      const there = items.flatMap((item, at) => (found[at] ? { ...item, uri: found[at] } : []));
      if (there.some(({ uri }, at) => uri !== items[at].uri) || there.length < items.length)
        set({ mediaItems: there });
      if (there.length < items.length) tell('Your draft is back, but its photos have to be picked again.');
      const posted = before && (await FeedManager.fetchSingle(before));
      if (!posted) return;
      startOver();
      tell(`${posted.title} is out there already.`);
    },
  );

  const venue = useVenue(form, { set, fail, onFound: (found) => dispatch({ type: 'located', ...found }) });

  const scan = useScan(form, { dispatch, fail, onPaste: () => setPasteOpen(true) });

  const findPosition = async () => {
    if (form.lat !== null && form.lon !== null) return { lat: form.lat, lon: form.lon };
    const fix = await locateVenue(form);
    if (fix) dispatch({ type: 'located', for: venueText(form), fix });
    return fix;
  };

  const finish = (author: string, event: Event | undefined, missing: number) => {
    const count = form.mediaItems.length;
    rewardHost(author);
    clearDraft();
    if (event) onCreated?.(event);
    onPostSuccess?.();
    onClose();
    if (missing)
      tell(
        `${missing} of ${count} files failed to upload — posting with ${count - missing} file(s).`,
        'warning',
      );
    else tell(`${form.title.trim()} is out there! 👑`, 'success');
    void askForMissingBirthday(profile);
  };

  const sendTour = async (author: string, media: MediaItem[], missingFiles: number, signal: AbortSignal) => {
    const { posted, missing, isSeriesStored, refusal } = await saveTour(form, {
      authorId: author,
      media,
      signal,
      onStop: (place, count) => setTourProgress(`Saving stop ${place}/${count}…`),
      onStored: (stop, storedAs) => dispatch({ type: 'stopStored', id: stop, storedAs }),
    });
    for (const { event, position } of posted) spread(event, author, position);
    if (firstStop.current?.series_id !== form.tourId) firstStop.current = posted[0]?.event;
    const isBegun = posted.length > 0 || form.tourStops.some(({ storedAs }) => storedAs);
    if (missing.length || !isSeriesStored) {
      const problem = tourSaveProblem(isBegun ? missing.map(stopName) : null, refusal);
      return signal.aborted ? tell(problem.errorText, 'warning') : fail(problem);
    }
    if (signal.aborted) return;
    finish(author, firstStop.current, missingFiles);
  };

  const send = async (author: string, isLeavingOut: boolean, signal: AbortSignal) => {
    const items = isLeavingOut
      ? form.mediaItems
      : await uploadAllMedia(form.mediaItems, {
          onProgress: (place, part) => setUploading({ place, part }),
          onDone: (uri, result) => dispatch({ type: 'uploaded', uri, result }),
          signal,
        });
    setUploading(null);
    // Closed while the pictures were on their way: the draft stays, and nothing is posted behind one's back.
    if (signal.aborted) return tell(NOT_SENT, 'warning');
    const problem = isLeavingOut ? null : uploadProblem(items);
    if (problem) return fail(problem);

    const stored = items.filter(isStored);
    const media: MediaItem[] = stored.map(({ url, type }) => ({ url, type }));
    const missing = items.length - stored.length;
    if (form.isTour) return sendTour(author, media, missing, signal);
    const rowAt = (position: LocationFix | null) => eventRow(form, { id, authorId: author, media, position });
    // Another tab had this draft too, and has posted it.
    const isTaken = sentAs.current !== id && (await isAnotherEvent({ ...rowAt(null), id }));
    const position = await findPosition();
    if (signal.aborted) return tell(NOT_SENT, 'warning');
    sentAs.current = isTaken ? newId() : id;
    setId(sentAs.current);
    const event = await insertOneEvent({ ...rowAt(position), id: sentAs.current });
    spread(event, author, position);
    finish(author, event, missing);
  };

  const handlePost = async (isLeavingOut = false) => {
    const problem = postProblem(form, userId, new Date());
    if (problem || !userId) return fail(problem!);
    if (!startPosting()) return;
    const signal = whileOpen();
    dispatch({ type: 'posting', isPosting: true });
    try {
      await stillTrying(send(userId, isLeavingOut, signal));
    } catch (error) {
      const refused = saveProblem(error);
      if (!signal.aborted) fail(refused);
      else tell(refused.errorText, 'error');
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
    /** True while a field holds what a text said: its label carries a check. */
    isFilled: (...fields: (keyof PostForm)[]) =>
      fields.some((field) => state.filled.includes(field)) || undefined,
    setStartDate: (day: string) => dispatch({ type: 'startDate', day }),
    setEndDate: (day: string) => dispatch({ type: 'endDate', day }),
    uploading,
    tourProgress,
    /** Some pictures arrived and some did not: the event can go without those. */
    canLeaveOut: form.mediaItems.some(isStored) && form.mediaItems.some(({ problem }) => problem),
    back: () => step > 1 && go((step - 1) as Step),
    next() {
      const problem = step === 1 ? detailsProblem(form) : halfTypedProblem(form);
      if (problem) return fail(problem);
      // A slot that was typed belongs to the event, also when its own button was not pressed.
      if (step === 2) set(withOpenSlot(form));
      if (step < 3) go((step + 1) as Step);
    },
    startOver,
    handlePost: () => void handlePost(),
    postWithoutThem: () => void handlePost(true),
  };
}

export type PostEvent = ReturnType<typeof usePostEvent>;
