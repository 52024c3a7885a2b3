/*
 * Rewrites plain text in lookalike Unicode characters and lists the styles for a picker.
 * `transform` finds the writer of a style in `STYLES`, cuts the text into visible characters and
 * hands each to the writer; where that returns null, the character stays as it was.
 * `stylesForGender` takes its labels from the same table, so each key in `GENDER_STYLES` must also
 * exist in `STYLES`.
 */
import { getOwnValue } from './records';

/** Converts a letter or digit to the style; returns null for all other characters. */
type MapCharacter = (character: string) => string | null;

/**
 * Unicode encodes these letters outside the ranges of their alphabets and leaves their places
 * there unassigned. Calculating them would give a character that no font can draw.
 */
const SPECIAL_CHARACTERS: Record<string, Record<string, string>> = {
  italic: { h: 'ℎ' },
  script: { B: 'ℬ', E: 'ℰ', F: 'ℱ', H: 'ℋ', I: 'ℐ', L: 'ℒ', M: 'ℳ', R: 'ℛ', e: 'ℯ', g: 'ℊ', o: 'ℴ' },
  fraktur: { C: 'ℭ', H: 'ℌ', I: 'ℑ', R: 'ℜ', Z: 'ℨ' },
  doubleStruck: { C: 'ℂ', H: 'ℍ', N: 'ℕ', P: 'ℙ', Q: 'ℚ', R: 'ℝ', Z: 'ℤ' },
};

/** Maps letters and digits to Unicode ranges that begin at the given "A", "a" and "0". */
const characterRanges =
  (capitals: number, smalls: number, digits?: number, elsewhere: Record<string, string> = {}): MapCharacter =>
  (character) => {
    // Exceptions come before the calculation: script "B" would otherwise become 0x1d49c + 66 - 65
    // = 0x1d49d, which is unassigned.
    if (elsewhere[character]) return elsewhere[character];
    const code = character.charCodeAt(0);
    // Bold "C" is 0x1d400 + 67 - 65 = 0x1d402. Most of the ranges lie above 0xffff, where
    // `fromCharCode` would cut off the higher bits.
    if (/^[A-Z]$/.test(character)) return String.fromCodePoint(capitals + code - 65);
    if (/^[a-z]$/.test(character)) return String.fromCodePoint(smalls + code - 97);
    // A style without its own digits leaves them plain.
    return digits && /^\d$/.test(character) ? String.fromCodePoint(digits + code - 48) : null;
  };

/**
 * The circled digits begin with 1 at 0x2460, so the range starts one place earlier: "1" gives
 * 0x245f + 49 - 48 = 0x2460. The circled zero is encoded elsewhere and needs its own entry.
 */
const bubble = characterRanges(0x24b6, 0x24d0, 0x245f, { 0: '⓪' });

/**
 * Indexed by the position in the alphabet, so it must keep 26 characters of one UTF-16 unit each.
 * The plain "s" and "x" hold the places of their letters.
 */
const SMALL_CAPITALS = 'ᴀʙᴄᴅᴇꜰɢʜɪᴊᴋʟᴍɴᴏᴘǫʀsᴛᴜᴠᴡxʏᴢ';
const smallCapital: MapCharacter = (character) =>
  /^[a-z]$/i.test(character) ? SMALL_CAPITALS[character.toLowerCase().charCodeAt(0) - 97] : null;

/**
 * Adds the mark after the character instead of replacing it, so digits, punctuation and emoji are
 * marked too. White space stays bare, which leaves gaps between words.
 */
const withCombiningMark =
  (mark: string): MapCharacter =>
  (character) =>
    /\s/.test(character) ? null : character + mark;

export const STYLES: Record<string, { label: string; write: MapCharacter }> = {
  normal: { label: 'Normal', write: () => null },
  bold: { label: 'Bold', write: characterRanges(0x1d400, 0x1d41a, 0x1d7ce) },
  italic: { label: 'Italic', write: characterRanges(0x1d434, 0x1d44e, undefined, SPECIAL_CHARACTERS.italic) },
  boldItalic: { label: 'Bold Italic', write: characterRanges(0x1d468, 0x1d482) },
  script: { label: 'Script', write: characterRanges(0x1d49c, 0x1d4b6, undefined, SPECIAL_CHARACTERS.script) },
  boldScript: { label: 'Cursive', write: characterRanges(0x1d4d0, 0x1d4ea) },
  fraktur: {
    label: 'Gothic',
    write: characterRanges(0x1d504, 0x1d51e, undefined, SPECIAL_CHARACTERS.fraktur),
  },
  boldFraktur: { label: 'Gothic Bold', write: characterRanges(0x1d56c, 0x1d586) },
  doubleStruck: {
    label: 'Outline',
    write: characterRanges(0x1d538, 0x1d552, 0x1d7d8, SPECIAL_CHARACTERS.doubleStruck),
  },
  sans: { label: 'Clean', write: characterRanges(0x1d5a0, 0x1d5ba, 0x1d7e2) },
  sansBold: { label: 'Heavy', write: characterRanges(0x1d5d4, 0x1d5ee, 0x1d7ec) },
  sansItalic: { label: 'Slant', write: characterRanges(0x1d608, 0x1d622) },
  sansBoldItalic: { label: 'Heavy Slant', write: characterRanges(0x1d63c, 0x1d656) },
  mono: { label: 'Mono', write: characterRanges(0x1d670, 0x1d68a, 0x1d7f6) },
  fullwidth: { label: 'Wide', write: characterRanges(0xff21, 0xff41, 0xff10) },
  circled: { label: 'Bubble', write: bubble },
  smallCaps: { label: 'Small Caps', write: smallCapital },
  underline: { label: 'Underline', write: withCombiningMark('\u0332') },
  strike: { label: 'Strike', write: withCombiningMark('\u0336') },
};

/** The styles offered to each gender, in the order of the picker. */
export const GENDER_STYLES: Record<string, string[]> = Object.fromEntries(
  Object.entries({
    male: 'bold sansBold sansBoldItalic boldFraktur fraktur mono doubleStruck underline strike fullwidth boldItalic sans sansItalic circled smallCaps',
    female:
      'boldScript script italic sansItalic smallCaps fullwidth doubleStruck circled bold boldItalic underline fraktur sans mono strike',
    'non binary':
      'doubleStruck fraktur boldFraktur mono fullwidth circled smallCaps underline strike script boldScript sansItalic bold sansBold italic',
  }).map(([gender, keys]) => [gender, keys.split(' ')]),
);

/**
 * Matches one visible character: an emoji with its skin tone, variation selector and joined parts, or a whole
 * flag.
 */
const CHARACTER =
  /[\u{1f1e6}-\u{1f1ff}]{2}|.(?:[\ufe0e\ufe0f\u20e3\u{1f3fb}-\u{1f3ff}\u{e0020}-\u{e007f}]|\u200d.)*/gsu;

/** Writes a text in the user's signature style, with Unicode characters that every device supports. */
export function transform(text: string | null | undefined, style: string | null | undefined): string {
  const write = getOwnValue(STYLES, style)?.write;
  // Without a writer the text is returned unchanged; a missing text becomes an empty string.
  if (!text || !write) return text ?? '';
  // A joined emoji arrives as one string: the patterns for single letters and digits do not match
  // it, and a combining mark lands after the whole emoji, not inside it.
  return text.replace(CHARACTER, (character) => write(character) ?? character);
}

/**
 * Uses the male list when no list is found for the gender.
 */
export const stylesForGender = (gender: string | null | undefined) =>
  (getOwnValue(GENDER_STYLES, gender) ?? GENDER_STYLES.male).map((key) => ({
    key,
    label: STYLES[key].label,
  }));
