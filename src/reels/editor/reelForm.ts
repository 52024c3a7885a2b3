import type { NewReel, ReelVisibility, TaggedEvent } from '../../data/reels/newReel';
import {
  type ReelMetadata,
  type Sticker,
  VISUAL_FILTERS,
  type VisualFilter,
} from '../../data/reels/reelMetadata';
import type { PickedMedia } from '../../device/files/pickMedia';

export const REEL_TEXT_LENGTHS = { caption: 300, sound: 80, sticker: 40 };
/** Latest end of the looped part, in seconds. */
export const MAX_TRIM_SECONDS = 30;

export const QUICK_TAGS = [
  ...['#nightlife', '#yolv', '#vibes', '#capetown', '#joburg'],
  ...['#durban', '#party', '#music', '#djset', '#festival'],
];

const FILTER_ORDER: VisualFilter[] = ['none', 'cyberpunk', 'sepia', 'vhs', 'cool', 'warm', 'greyscale'];
export const FILTER_OPTIONS = FILTER_ORDER.map((id) => VISUAL_FILTERS.find((filter) => filter.id === id)!);

export const AURA_OPTIONS = [
  ['#00f2ff', 'Cyan'],
  ['#d946ef', 'Magenta'],
  ['#eab308', 'Gold'],
  ['#10b981', 'Emerald'],
  ['#8b5cf6', 'Purple'],
] as const;

export const STICKER_POSITIONS = [
  [0.25, 'Top'],
  [0.45, 'Center'],
  [0.65, 'Bottom'],
] as const;

export const VISIBILITY_OPTIONS: { key: ReelVisibility; label: string; short: string; icon: string }[] = [
  { key: 'public', label: 'Public', short: 'Public', icon: 'globe' },
  { key: 'private', label: 'Private (Self Only)', short: 'Private', icon: 'lock' },
  { key: 'attendees', label: 'Event Attendees Only', short: 'Attendees', icon: 'users' },
];

export interface ReelForm {
  caption: string;
  sound: string;
  event: TaggedEvent | null;
  visibility: ReelVisibility;
  filter: ReelMetadata['filter'];
  stickers: Sticker[];
  trim: { start: number; end: number };
  vibeColor: string;
}

export const EMPTY_REEL_FORM: ReelForm = {
  caption: '',
  sound: '',
  event: null,
  visibility: 'public',
  filter: 'none',
  stickers: [],
  trim: { start: 0, end: MAX_TRIM_SECONDS },
  vibeColor: AURA_OPTIONS[0][0],
};

/** Returns the default trim: a short clip in full, or the beginning of a long one. */
export const defaultTrimOf = (durationMs?: number) => ({
  start: 0,
  end:
    durationMs === undefined ? MAX_TRIM_SECONDS : Math.min(MAX_TRIM_SECONDS, Math.floor(durationMs / 1000)),
});

const parseWholeNumber = (text: string) => Number.parseInt(text, 10) || 0;
export const parseStartSecond = (text: string) => Math.max(0, parseWholeNumber(text));
export const parseEndSecond = (text: string) =>
  Math.min(MAX_TRIM_SECONDS, parseWholeNumber(text) || MAX_TRIM_SECONDS);

/** Returns whether the range is valid; an invalid one plays the whole video. */
export const isValidTrim = ({ start, end }: ReelForm['trim']) => start < end;

export const appendTag = (caption: string, tag: string) => `${caption.trimEnd()} ${tag} `.trimStart();

export const isVideo = (file: Partial<PickedMedia> = {}) =>
  file.type === 'video' || !!file.mimeType?.startsWith('video/');

/** Adds a sticker that is still being typed, because the preview already shows it. */
export const appendDraftSticker = (stickers: Sticker[], draftSticker: Sticker | null) =>
  draftSticker?.text.trim() ? [...stickers, { ...draftSticker, text: draftSticker.text.trim() }] : stickers;

const VIBE_INTENSITY = 70;

export const toReelInput = (
  { caption, sound, event, visibility, ...overlay }: ReelForm,
  isVideoFile: boolean,
): NewReel => ({
  caption: caption.trim(),
  media_type: isVideoFile ? 'video' : 'image',
  visibility,
  sound_name: sound.trim() || null,
  event_id: event?.id ?? null,
  metadata: { ...overlay, vibeIntensity: VIBE_INTENSITY },
});
