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
  MAX_TEXT_LENGTHS,
  type ReelForm,
} from './reelForm';
import { reelOutbox, type UnsentReel } from './reelOutbox';

const MAX_DURATION_SECONDS = 60;
const MAX_FILE_BYTES = 150 * 1_048_576;

/** Why it can't be taken, before anybody has dressed it. What was filmed for it stands nowhere else, and leaves smaller. */
function findFileProblem(file: PickedMedia, isFilmed: boolean) {
  if (!isFilmed && (file.size ?? 0) > MAX_FILE_BYTES) return 'File too large — max 150 MB';
  if (isVideo(file) && !file.width) return 'This video could not be opened here. Please use an MP4.';
  return mediaLimitError('reel', file);
}

/** An Android phone's camera doesn't stop after a minute, and hands what it filmed to this app alone. */
async function rejectFile({ uri }: PickedMedia, problem: string, isFilmed: boolean) {
  const isSaved = isFilmed && (await MediaSave.saveImage(uri)).success;
  void deletePickedCopy(uri);
  showToast(isSaved ? `${problem} What you filmed is saved on this device.` : problem, 'error');
}

const pickedMediaOf = ({ file, localUri }: UnsentReel) => ({ ...file, uri: localUri }) as PickedMedia;

export const isUploading = (reel?: UnsentReel): reel is UnsentReel => !!reel && isAwaitingSend(reel);

/** A reel from the picked file until it has left. */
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
    // One that was posted once has its words already.
    { enabled: isEditing && !isReopened && !leaving },
  );

  const take = (picked: PickedMedia | undefined, isFilmed = false) => {
    if (!picked) return;
    const problem = findFileProblem(picked, isFilmed);
    if (problem) return void rejectFile(picked, problem, isFilmed);
    setFile(picked);
    set({ trim: defaultTrimOf(picked.durationMs) });
    setEditing(true);
  };

  const onFilm = useEffectEvent((recording?: PickedMedia) => !file && take(recording, true));
  useEffect(() => void recoverRecordedVideo().then((recording) => onFilm(recording)), []);

  const onStored = useEffectEvent((reel: UnsentReel) => {
    if (reel.id === id) onClose();
  });
  // Behind the app lock too: a reel that has arrived would stand there to be posted.
  useEffectAcrossHide(true, () => reelOutbox.onStored((_, reel) => onStored(reel)));

  return {
    id,
    file,
    form,
    set,
    /** The words that are being written on the picture. */
    sticker,
    setSticker,
    /** All that stand on it. */
    stickers,
    isEditing,
    /** While it is on its way. */
    leaving,
    /** Others that have not arrived. */
    waiting: unsent.filter((reel) => reel !== ownEntry),

    async choose() {
      const picked = await pickMedia({
        kinds: ['images', 'videos'],
        crop: 'free',
        maxSeconds: MAX_DURATION_SECONDS,
      });
      if (!picked) return showToast('Media library permission required', 'error');
      take(picked[0]);
    },
    async record() {
      const picked = await pickMedia({
        camera: true,
        kinds: ['videos'],
        crop: 'free',
        maxSeconds: MAX_DURATION_SECONDS,
      });
      if (!picked) return showToast('Failed to record video.', 'error');
      take(picked[0], true);
    },
    /** Back to one that has not arrived, as it was left. */
    reopen(reel: UnsentReel) {
      setId(reel.id);
      setForm({ ...EMPTY_REEL_FORM, ...reel.form });
      setSticker(null);
      setReopened(true);
      setFile(reel.isLost ? null : pickedMediaOf(reel));
      setEditing(!reel.isLost);
      if (reel.isLost) showToast(reel.reason ?? '', 'error');
    },
    goOn: () => setEditing(true),
    back: () => setEditing(false),

    post() {
      if (!file || !userId || leaving) return;
      if (!form.caption.trim()) return showToast('Add a caption before posting', 'error');
      const excess = excessLengthText(form.caption, MAX_TEXT_LENGTHS.caption);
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
    /** It stands here as it was before. */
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
