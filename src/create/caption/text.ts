/** Replaces each run of whitespace by one space and trims the ends. */
export const clean = (text: string) => text.replace(/\s+/g, ' ').trim();

const INVISIBLE_CHARACTERS =
  /[\u00ad\u061c\u200b\u200c\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]|\ufe0f?\u20e3/g;
/** Unicode bold and italic letters from caption font generators. */
const STYLED_LETTERS = /[\u{1d400}-\u{1d7ff}]/gu;
const BLOCK_TAG = /<(?:br|\/p|\/div|\/li|\/h\d)\b[^<>]{0,300}>/gi;
const HTML_TAG = /<\/?[a-z][^<>]{0,300}>/gi;

/** Removes chat markup (*bold*, _italic_, ~struck~), but keeps these characters inside names and URLs. */
const stripChatMarkup = (text: string) =>
  text.replace(/[*_~`]+/g, (marks, at: number) => {
    const isInside = /[\w/@.-]/.test(text[at - 1] ?? '') && /[\w/@]/.test(text[at + marks.length] ?? '');
    return isInside ? marks : '';
  });

/** Header of a copied chat message: "[10:42, 02/11/2026] Thabo: " or "02/11/2026, 10:42 - Thabo: ". */
const CHAT_MESSAGE_HEADER =
  /^(?:\[[\d/.:-]{4,10},? [\d/.:-]{4,10}(?: ?[ap]m)?\]|[\d/.-]{8,10}, [\d:]{4,8}(?: ?[ap]m)? -) [^:\n]{1,40}: /gim;

/** Matches "ngo 9 ekuseni" and "10:00 hoseng". */
const MORNING_TIME = /(\d) ?(?:ekuseni|hoseng|soggens|vm)\b/gi;
/** Matches the hour in "ngo-10 kusasa". "Kusasa" also means tomorrow. */
const HOUR_BEFORE_KUSASA = /(?<=\bng[ou]-? ?)([5-9]|1[01])(?= kusasa\b)/gi;
/** Matches the start of "nge-7pm", "ngo 9 ekuseni" and "ngu-4 ntambama". */
const NGUNI_TIME_PREFIX = /\bng[aeou]-? ?(?=\d)/gi;
/** Matches "7 saans". */
const EVENING_TIME = /(\d) ?(?:emini|ntambama|kusihlwa|ebusuku|mantsiboya|smiddags|saans|nm)\b/gi;

/** Matches "150 rand" and "ZAR 150". */
const RAND_AMOUNT = /\b(\d{2,5}) ?(?:rands?|bucks|zar)\b|\bzar ?(?=\d)/gi;
/** Matches "350 each" and "120 pp" without a currency. */
const PRICE_PER_PERSON =
  /(?<!\br ?|\br ?\d{1,3}[ ,]|\d[ .,:/-]?)\b(?=\d{2,4} ?(?:pp|p\/p|per person|each)\b)/gi;
/** Matches the label of an amount without a currency: "Entrance fee: 150". */
const LABELED_PRICE =
  /\b((?:entry|entrance|admission|cover|price|cost|damage|tickets?|toegang)(?: (?:fee|charge|price))? ?[:=–-] ?)(?=\d{2,4}(?: ?(?:pp|per person|each|p\/p))?(?: ?[,.|/;)]| ?$)(?!\d))/gim;

/** Matches the label of amounts without a currency: "🎟 100 - 250". */
const PRICE_EMOJI = /([🎟💰💵💸]\ufe0f? ?)(?=\d{2,4}\b(?![:h]))/gu;

/** "18.30" is a time, since no month has number 30. */
const TIME_WITH_DOT = /(?<![\d.,/:]|\br ?)\b([01]?\d|2[0-3])\.(00|15|30|45)\b(?![.\d]| ?(?:km|kg|k|m|l|%))/gi;
/** Matches the date in "27.11 / 21:00". */
const DATE_AT_START = /^(\d\d)\.(0[1-9]|1[0-2])(?= ?[/|•·@,])/gm;

/** Matches the dots in "General ........ R200". */
const DOT_LEADER = /\s*(?:[.·…_]\s?){3,}\s*(?=r ?\d|\d{2,5} ?(?:$|\n|[,;|]))/gi;
/** "Mahala b4 9" and "free entry before 10" mean that entry costs something later. */
const FREE_UNTIL =
  /\b(?:(?:free|gratis|mahh?ala|vry)(?: (?:entry|entrance|admission|toegang))?|no cover(?: charge)?) (?=(?:before|b4|voor|until|till?|tot) \d)/gi;

/** Limit the parsing time of very long texts. No announcement is longer. */
const MAX_TEXT_LENGTH = 10_000;
const MAX_LINES = 500;

/**
 * Normalizes a pasted text into plain lines. Whitespace is limited to two characters, which keeps the
 * patterns fast.
 */
export const normalizePastedText = (pasted: unknown) =>
  stripChatMarkup(
    truncateText(String(pasted ?? ''), MAX_TEXT_LENGTH)
      .replace(/\r\n?|[\u2028\u2029]/g, '\n')
      .replace(INVISIBLE_CHARACTERS, '')
      .replace(STYLED_LETTERS, (letter) => letter.normalize('NFKC'))
      .replace(BLOCK_TAG, '\n')
      .replace(HTML_TAG, ''),
  )
    .replace(/[^\S\n]/g, ' ')
    .replace(/\s{3,}/g, (run) => (run.includes('\n') ? '\n' : '  '))
    .split('\n', MAX_LINES)
    .join('\n')
    .replace(CHAT_MESSAGE_HEADER, '')
    .replace(/\b([ap])\.m\b\.?/gi, '$1m')
    .replace(/\bp\.p\b\.?/gi, 'pp')
    .replace(DOT_LEADER, ': ')
    .replace(FREE_UNTIL, 'free ')
    .replace(RAND_AMOUNT, (_, amount = '') => `R${amount}`)
    .replace(LABELED_PRICE, '$1R')
    .replace(PRICE_EMOJI, '$1R')
    .replace(TIME_WITH_DOT, '$1:$2')
    .replace(DATE_AT_START, '$1/$2')
    .replace(PRICE_PER_PERSON, 'R')
    .replace(HOUR_BEFORE_KUSASA, '$1am')
    .replace(NGUNI_TIME_PREFIX, '')
    .replace(MORNING_TIME, '$1am')
    .replace(EVENING_TIME, '$1pm')
    .replace(/\b(\d\d?)\.(\d\d) ?(?=[ap]m\b)/gi, '$1:$2');

/**
 * Abbreviations whose full stop doesn't end a sentence. Words of one or two letters always count as
 * abbreviations.
 */
const ABBREVIATION_PATTERN =
  'sat|sun|mon|tues?|wed|thurs?|fri|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec|vol|feat|pres|prof|rev|mrs|str|ave|cnr|tel|incl|ext';
const FULL_STOP_PATTERN = `(?:\\b(?!(?:${ABBREVIATION_PATTERN})\\.)[a-zà-ÿ]{3,}|, (?:pe|ct)|\\d(?:pp|[ap]m|km|ish)?)[)"”]?\\.`;
const EMOJI_PATTERN = '[\\u2600-\\u27bf\\ud83c-\\ud83e]';
const SENTENCE_END = new RegExp(
  `(${FULL_STOP_PATTERN}|[!?]|${EMOJI_PATTERN}[^\\s\\w]*) +(?!${EMOJI_PATTERN})`,
  'gi',
);
/** Splits a line into sentences. In chat messages, emoji also end sentences. */
export const splitSentences = (line: string) => line.replace(SENTENCE_END, '$1\n').split('\n');

const MIN_SPLIT_LENGTH = 80;
/** Splits a text into lines. Long lines, as in chat messages, are split into sentences. */
export const splitLines = (text: string) =>
  text
    .split('\n')
    .map(clean)
    .flatMap((line) => (line.length < MIN_SPLIT_LENGTH ? line : splitSentences(line)))
    .filter(Boolean);

/** Truncates a text without cutting an emoji in half, which the database would reject. */
export const truncateText = (text: string, maxLength: number) =>
  text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '');

const MAX_LINE_LENGTH = 300;

/** Letters and digits of all scripts. The gaps contain symbols; emoji have higher code points. */
const LETTER_RANGES = 'a-zA-Z0-9\\u00c0-\\u1fff\\u3040-\\ud7ff';
const LEADING_ORNAMENTS = new RegExp(`^[^${LETTER_RANGES}('"“‘#]+`);
const TRAILING_ORNAMENTS = new RegExp(`[^${LETTER_RANGES})'"”’.!?…]+$`);

/** Removes emoji, dashes and stars around a line. */
export const stripOrnaments = (line: string) =>
  truncateText(line, MAX_LINE_LENGTH).replace(LEADING_ORNAMENTS, '').replace(TRAILING_ORNAMENTS, '');

/** Replaces every match by a space, so that it isn't parsed a second time. */
export const blankOut = (text: string, ...patterns: RegExp[]) =>
  patterns.reduce((rest, pattern) => rest.replace(pattern, ' '), text);

const PROSE_WORDS =
  /\b(?:with|come|join|we|us|our|your|you|best|biggest|don['’]?t|miss|bring(?! back| ?(?:&|and|en|['’]?n['’]?) braai)|expect|enjoy|experience|featuring|presents|ready|get|ons|julle|jou|jy|is dit)\b/i;
export const looksLikeProse = (text: string) => text.split(/\s+/).length > 5 && PROSE_WORDS.test(text);
export const isSentence = (text: string) =>
  text.length > 60 || /[a-z]{2}\.$/.test(text) || looksLikeProse(text);
