/** Colour overlays for reels. `short` is the label in the editor, which has less space. */
export const VISUAL_FILTERS = [
  { id: 'none', label: 'Original', short: 'Original', tint: null },
  { id: 'greyscale', label: 'Greyscale', short: 'Grey', tint: 'rgba(0, 0, 0, 0.28)' },
  { id: 'sepia', label: 'Vintage', short: 'Vintage', tint: 'rgba(217, 119, 6, 0.12)' },
  { id: 'cyberpunk', label: 'Cyber Neon', short: 'Cyber Neon', tint: 'rgba(168, 85, 247, 0.16)' },
  { id: 'vhs', label: 'VHS Grain', short: 'VHS', tint: 'rgba(16, 185, 129, 0.05)' },
  { id: 'cool', label: 'Cool Blue', short: 'Cool', tint: 'rgba(6, 182, 212, 0.08)' },
  { id: 'warm', label: 'Sunset Glow', short: 'Sunset', tint: 'rgba(239, 68, 68, 0.06)' },
] as const;

export type VisualFilter = (typeof VISUAL_FILTERS)[number]['id'];

/** Returns whether a reel is a video. Old reels have no `media_type`, so the file extension decides. */
export const isVideoReel = (reel: { media_type: string | null; media_url: string }) =>
  reel.media_type ? reel.media_type === 'video' : /\.(mp4|mov|m4v|webm)/i.test(reel.media_url);

/** A line of text on the reel. */
export interface Sticker {
  text: string;
  /** Position of the top edge, as a fraction of the height. */
  y: number;
  style: 'glow' | 'box';
}

/** Presentation settings that are stored with a reel. */
export interface ReelMetadata {
  /** Unknown filters have no effect. */
  filter: VisualFilter | (string & {});
  stickers: Sticker[];
  /** Looped section in seconds. Without `end`, or with 0, the whole video is played. */
  trim: { start: number; end?: number };
  vibeColor: string;
  vibeIntensity: number;
}

const DEFAULT_METADATA: ReelMetadata = {
  filter: 'none',
  stickers: [],
  trim: { start: 0, end: 60 },
  vibeColor: '#00f2ff',
  vibeIntensity: 70,
};

const isRecord = (value: unknown): value is Record<string, unknown> => !!value && typeof value === 'object';
const isNumber = (value: unknown): value is number => Number.isFinite(value);

function parsed(rawValue: unknown) {
  if (typeof rawValue !== 'string') return rawValue;
  try {
    return JSON.parse(rawValue);
  } catch {
    return null;
  }
}

function parseSticker(rawValue: unknown): Sticker[] {
  if (!isRecord(rawValue) || typeof rawValue.text !== 'string') return [];
  const y = isNumber(rawValue.y) && rawValue.y > 0 && rawValue.y < 1 ? rawValue.y : 0.4;
  return [{ text: rawValue.text, y, style: rawValue.style === 'box' ? 'box' : 'glow' }];
}

/** Parses stored settings and replaces invalid or missing ones with defaults. */
export function parseReelMetadata(rawValue: unknown): ReelMetadata {
  const settings = parsed(rawValue);
  if (!isRecord(settings)) return DEFAULT_METADATA;
  const { filter, stickers, trim, vibeColor, vibeIntensity } = settings;
  return {
    filter: typeof filter === 'string' ? filter : DEFAULT_METADATA.filter,
    stickers: Array.isArray(stickers) ? stickers.flatMap(parseSticker) : [],
    trim: isRecord(trim)
      ? { start: isNumber(trim.start) ? trim.start : 0, ...(isNumber(trim.end) && { end: trim.end }) }
      : DEFAULT_METADATA.trim,
    vibeColor: typeof vibeColor === 'string' ? vibeColor : DEFAULT_METADATA.vibeColor,
    vibeIntensity: isNumber(vibeIntensity) ? vibeIntensity : DEFAULT_METADATA.vibeIntensity,
  };
}
