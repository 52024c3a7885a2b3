import { useEffect, useEffectEvent, useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { tooLong } from '../../core/text/limits';
import { isDue, useUnsent } from '../../data/kit/outbox';
import { tooMuch } from '../../data/kit/storeMedia';
import type { Sticker } from '../../data/reels/look';
import { MediaSave } from '../../device/files/mediaSave';
import { filmLeftBehind, type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { dropPicked } from '../../device/files/readFile';
import { useAuth } from '../../shell/session/useAuth';
import { chooseFrom } from '../../ui/overlay/ask';
import { useLasting } from '../../ui/overlay/resting';
import { firstTrim, isVideo, MOST, OPENING, type ReelForm, withWords } from './form';
import { newReels, type UnsentReel } from './newReels';

const MOST_SECONDS = 60;
const LARGEST = 150 * 1_048_576;

/** Why it can't be taken, before anybody has dressed it. What was filmed for it stands nowhere else, and leaves smaller. */
function problemOf(file: PickedMedia, isFilmed: boolean) {
  if (!isFilmed && (file.size ?? 0) > LARGEST) return 'File too large — max 150 MB';
  if (isVideo(file) && !file.width) return 'This video could not be opened here. Please use an MP4.';
  return tooMuch('reel', file);
}

/** An Android phone's camera doesn't stop after a minute, and hands what it filmed to this app alone. */
async function refuse({ uri }: PickedMedia, problem: string, isFilmed: boolean) {
  const isSaved = isFilmed && (await MediaSave.saveImage(uri)).success;
  void dropPicked(uri);
  tell(isSaved ? `${problem} What you filmed is saved on this device.` : problem, 'error');
}

const fileOf = ({ file, localUri }: UnsentReel) => ({ ...file, uri: localUri }) as PickedMedia;

export const isLeaving = (reel?: UnsentReel): reel is UnsentReel => !!reel && isDue(reel);

/** A reel from the picked file until it has left. */
export function useNewReel(onClose: () => void) {
  const userId = useAuth().user?.id;
  const [id, setId] = useState(newId);
  const [file, setFile] = useState<PickedMedia | null>(null);
  const [form, setForm] = useState<ReelForm>(OPENING);
  const [sticker, setSticker] = useState<Sticker | null>(null);
  const [isEditing, setEditing] = useState(false);
  const [isReopened, setReopened] = useState(false);
  const unsent = useUnsent(newReels, userId);
  const own = unsent.find((reel) => reel.id === id);
  const leaving = isLeaving(own) ? own : null;
  const stickers = withWords(form.stickers, sticker);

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
    const problem = problemOf(picked, isFilmed);
    if (problem) return void refuse(picked, problem, isFilmed);
    setFile(picked);
    set({ trim: firstTrim(picked.durationMs) });
    setEditing(true);
  };

  const onFilm = useEffectEvent((film?: PickedMedia) => !file && take(film, true));
  useEffect(() => void filmLeftBehind().then((film) => onFilm(film)), []);

  const onStored = useEffectEvent((reel: UnsentReel) => {
    if (reel.id === id) onClose();
  });
  // Behind the app lock too: a reel that has arrived would stand there to be posted.
  useLasting(true, () => newReels.onStored((_, reel) => onStored(reel)));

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
    waiting: unsent.filter((reel) => reel !== own),

    async choose() {
      const picked = await pickMedia({
        kinds: ['images', 'videos'],
        crop: 'free',
        maxSeconds: MOST_SECONDS,
      });
      if (!picked) return tell('Media library permission required', 'error');
      take(picked[0]);
    },
    async record() {
      const picked = await pickMedia({
        camera: true,
        kinds: ['videos'],
        crop: 'free',
        maxSeconds: MOST_SECONDS,
      });
      if (!picked) return tell('Failed to record video.', 'error');
      take(picked[0], true);
    },
    /** Back to one that has not arrived, as it was left. */
    reopen(reel: UnsentReel) {
      setId(reel.id);
      setForm({ ...OPENING, ...reel.form });
      setSticker(null);
      setReopened(true);
      setFile(reel.isLost ? null : fileOf(reel));
      setEditing(!reel.isLost);
      if (reel.isLost) tell(reel.reason ?? '', 'error');
    },
    goOn: () => setEditing(true),
    back: () => setEditing(false),

    post() {
      if (!file || !userId || leaving) return;
      if (!form.caption.trim()) return tell('Add a caption before posting', 'error');
      const excess = tooLong(form.caption, MOST.caption);
      if (excess) return tell(excess, 'error');
      clearDraft();
      set({ stickers });
      setSticker(null);
      newReels.post(
        userId,
        { id, form: { ...form, stickers } },
        { ...file, type: isVideo(file) ? 'video' : 'image' },
      );
    },
    /** It stands here as it was before. */
    stop: () => void newReels.stop(id),
    async leave() {
      if (!leaving) return onClose();
      const choice = await chooseFrom({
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
      if (choice === 'stop') await newReels.stop(id);
    },
  };
}

export type NewReelState = ReturnType<typeof useNewReel>;
