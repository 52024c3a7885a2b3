import { type ReelMetadata, type Sticker, VISUAL_FILTERS, type VisualFilter } from '../../data/reels/look';
import type { NewReel, TaggedEvent, Visibility } from '../../data/reels/newReel';
import type { PickedMedia } from '../../device/files/pickMedia';

export const MOST = { caption: 300, sound: 80, sticker: 40 };
/** The part that is played over and over ends here at the latest. */
export const LAST_SECOND = 30;

export const QUICK_TAGS = [
  ...['#nightlife', '#yolv', '#vibes', '#capetown', '#joburg'],
  ...['#durban', '#party', '#music', '#djset', '#festival'],
];

const FILTER_ORDER: VisualFilter[] = ['none', 'cyberpunk', 'sepia', 'vhs', 'cool', 'warm', 'greyscale'];
export const FILTERS = FILTER_ORDER.map((id) => VISUAL_FILTERS.find((filter) => filter.id === id)!);

export const AURAS = [
  ['#00f2ff', 'Cyan'],
  ['#d946ef', 'Magenta'],
  ['#eab308', 'Gold'],
  ['#10b981', 'Emerald'],
  ['#8b5cf6', 'Purple'],
] as const;

export const STICKER_PLACES = [
  [0.25, 'Top'],
  [0.45, 'Center'],
  [0.65, 'Bottom'],
] as const;

export const VISIBILITIES: { key: Visibility; label: string; short: string; icon: string }[] = [
  { key: 'public', label: 'Public', short: 'Public', icon: 'globe' },
  { key: 'private', label: 'Private (Self Only)', short: 'Private', icon: 'lock' },
  { key: 'attendees', label: 'Event Attendees Only', short: 'Attendees', icon: 'users' },
];

export interface ReelForm {
  caption: string;
  sound: string;
  event: TaggedEvent | null;
  visibility: Visibility;
  filter: ReelMetadata['filter'];
  stickers: Sticker[];
  trim: { start: number; end: number };
  vibeColor: string;
}

export const OPENING: ReelForm = {
  caption: '',
  sound: '',
  event: null,
  visibility: 'public',
  filter: 'none',
  stickers: [],
  trim: { start: 0, end: LAST_SECOND },
  vibeColor: AURAS[0][0],
};

/** The whole of a short clip, the beginning of a long one. */
export const firstTrim = (durationMs?: number) => ({
  start: 0,
  end: durationMs === undefined ? LAST_SECOND : Math.min(LAST_SECOND, Math.floor(durationMs / 1000)),
});

const wholeNumber = (typed: string) => Number.parseInt(typed, 10) || 0;
export const startSecond = (typed: string) => Math.max(0, wholeNumber(typed));
export const endSecond = (typed: string) => Math.min(LAST_SECOND, wholeNumber(typed) || LAST_SECOND);

/** Otherwise the video runs from its beginning to its end. */
export const isPart = ({ start, end }: ReelForm['trim']) => start < end;

export const withTag = (caption: string, tag: string) => `${caption.trimEnd()} ${tag} `.trimStart();

export const isVideo = (file: Partial<PickedMedia> = {}) =>
  file.type === 'video' || !!file.mimeType?.startsWith('video/');

/** With the words that are still being written: they can be seen on the picture already. */
export const withWords = (stickers: Sticker[], written: Sticker | null) =>
  written?.text.trim() ? [...stickers, { ...written, text: written.text.trim() }] : stickers;

const VIBE_INTENSITY = 70;

export const reelOf = (
  { caption, sound, event, visibility, ...look }: ReelForm,
  isFilm: boolean,
): NewReel => ({
  caption: caption.trim(),
  media_type: isFilm ? 'video' : 'image',
  visibility,
  sound_name: sound.trim() || null,
  event_id: event?.id ?? null,
  metadata: { ...look, vibeIntensity: VIBE_INTENSITY },
});
