import { useEffect, useEffectEvent, useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';
import { excessLengthText } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { isAwaitingSend, useUnsentEntries } from '../../data/kit/outbox';
import { mediaLimitError } from '../../data/kit/storeMedia';
import type { Sticker } from '../../data/reels/reelMetadata';
import { MediaSave } from '../../device/files/mediaSave';
import { type PickedMedia, pickMedia, recoverRecordedVideo } from '../../device/files/pickMedia';
import { deletePickedCopy } from '../../device/files/readFile';
import { useAuth } from '../../shell/session/useAuth';
import { showMenu } from '../../ui/overlay/prompts';
import { useEffectAcrossHide } from '../../ui/overlay/suspendedPages';
import {
  appendDraftSticker,
  defaultTrimOf,
  EMPTY_REEL_FORM,
  isVideo,
  REEL_TEXT_LENGTHS,
  type ReelForm,
} from './reelForm';
import { reelOutbox, type UnsentReel } from './reelOutbox';

const MAX_DURATION_SECONDS = 60;
const MAX_FILE_BYTES = 150 * 1_048_576;

/**
 * Returns why the file can't be used, before the user edits it. Recordings have no size limit, as they are
 * compressed and stored nowhere else.
 */
function findFileProblem(file: PickedMedia, isRecorded: boolean) {
  if (!isRecorded && (file.size ?? 0) > MAX_FILE_BYTES) return 'File too large — max 150 MB';
  if (isVideo(file) && !file.width) return 'This video could not be opened here. Please use an MP4.';
  return mediaLimitError('reel', file);
}

/**
 * Shows the problem of a rejected file. Recordings are saved to the gallery first, because Android's camera
 * ignores the duration limit and keeps no copy.
 */
async function rejectFile({ uri }: PickedMedia, problem: string, isRecorded: boolean) {
  const isSaved = isRecorded && (await MediaSave.saveImage(uri)).success;
  void deletePickedCopy(uri);
  showToast(isSaved ? `${problem} What you filmed is saved on this device.` : problem, 'error');
}

const pickedMediaOf = ({ file, localUri }: UnsentReel) => ({ ...file, uri: localUri }) as PickedMedia;

export const isUploading = (reel?: UnsentReel): reel is UnsentReel => !!reel && isAwaitingSend(reel);

/** State of the reel editor, from the picked file to the finished upload. */
export function useReelEditor(onClose: () => void) {
  const userId = useAuth().user?.id;
  const [id, setId] = useState(newId);
  const [file, setFile] = useState<PickedMedia | null>(null);
  const [form, setForm] = useState<ReelForm>(EMPTY_REEL_FORM);
  const [sticker, setSticker] = useState<Sticker | null>(null);
  const [isEditing, setEditing] = useState(false);
  const [isReopened, setReopened] = useState(false);
  const unsent = useUnsentEntries(reelOutbox, userId);
  const ownEntry = unsent.find((reel) => reel.id === id);
  const leaving = isUploading(ownEntry) ? ownEntry : null;
  const stickers = appendDraftSticker(form.stickers, sticker);

  const set = (changes: Partial<ReelForm>) => setForm((now) => ({ ...now, ...changes }));
  const { clearDraft } = useDraft(
    userId ? `draft:reel:${userId}` : null,
    () => ({ caption: form.caption }),
    ({ caption }) => set({ caption }),
    // A reopened or uploading reel has its own form values, so don't restore a draft.
    { enabled: isEditing && !isReopened && !leaving },
  );

  const acceptMedia = (pickedMedia: PickedMedia | undefined, isRecorded = false) => {
    if (!pickedMedia) return;
    const problem = findFileProblem(pickedMedia, isRecorded);
    if (problem) return void rejectFile(pickedMedia, problem, isRecorded);
    setFile(pickedMedia);
    set({ trim: defaultTrimOf(pickedMedia.durationMs) });
    setEditing(true);
  };

  const onRecorded = useEffectEvent((recording?: PickedMedia) => !file && acceptMedia(recording, true));
  useEffect(() => void recoverRecordedVideo().then((recording) => onRecorded(recording)), []);

  const onStored = useEffectEvent((reel: UnsentReel) => {
    if (reel.id === id) onClose();
  });
  // Must run behind the app lock too: otherwise a posted reel would still be offered for posting.
  useEffectAcrossHide(true, () => reelOutbox.onStored((_, reel) => onStored(reel)));

  return {
    id,
    file,
    form,
    set,
    /** Text sticker that is being typed. */
    sticker,
    setSticker,
    /** All stickers, including the typed one. */
    stickers,
    isEditing,
    /** Set while the reel is being uploaded. */
    leaving,
    /** Other unsent reels. */
    waiting: unsent.filter((reel) => reel !== ownEntry),

    async choose() {
      const pickedMedia = await pickMedia({
        kinds: ['images', 'videos'],
        crop: 'free',
        maxSeconds: MAX_DURATION_SECONDS,
      });
      if (!pickedMedia) return showToast('Media library permission required', 'error');
      acceptMedia(pickedMedia[0]);
    },
    async record() {
      const pickedMedia = await pickMedia({
        camera: true,
        kinds: ['videos'],
        crop: 'free',
        maxSeconds: MAX_DURATION_SECONDS,
      });
      if (!pickedMedia) return showToast('Failed to record video.', 'error');
      acceptMedia(pickedMedia[0], true);
    },
    /** Reopens an unsent reel with its form values. */
    reopen(reel: UnsentReel) {
      setId(reel.id);
      setForm({ ...EMPTY_REEL_FORM, ...reel.form });
      setSticker(null);
      setReopened(true);
      setFile(reel.isLost ? null : pickedMediaOf(reel));
      setEditing(!reel.isLost);
      if (reel.isLost) showToast(reel.reason ?? '', 'error');
    },
    startEditing: () => setEditing(true),
    back: () => setEditing(false),

    post() {
      if (!file || !userId || leaving) return;
      if (!form.caption.trim()) return showToast('Add a caption before posting', 'error');
      const excess = excessLengthText(form.caption, REEL_TEXT_LENGTHS.caption);
      if (excess) return showToast(excess, 'error');
      clearDraft();
      set({ stickers });
      setSticker(null);
      reelOutbox.post(
        userId,
        { id, form: { ...form, stickers } },
        { ...file, type: isVideo(file) ? 'video' : 'image' },
      );
    },
    /** Cancels the upload; the form stays as it was. */
    stop: () => void reelOutbox.stop(id),
    async leave() {
      if (!leaving) return onClose();
      const choice = await showMenu({
        title: 'Your reel is still on its way',
        items: [
          { key: 'go', label: 'Keep posting', caption: 'It goes on while you look around', icon: 'send' },
          {
            key: 'stop',
            label: 'Stop posting',
            caption: 'You can change it',
            icon: 'x-circle',
            danger: true,
          },
        ],
      });
      if (choice === 'go') onClose();
      if (choice === 'stop') await reelOutbox.stop(id);
    },
  };
}

export type ReelEditorState = ReturnType<typeof useReelEditor>;
