/** One blank for every run of whitespace, and none at the ends. */
export const clean = (text: string) => text.replace(/\s+/g, ' ').trim();

const INVISIBLE_CHARACTERS =
  /[\u00ad\u061c\u200b\u200c\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]|\ufe0f?\u20e3/g;
/** Bold and italic letters of their own, as font makers for captions produce them. */
const STYLED_LETTERS = /[\u{1d400}-\u{1d7ff}]/gu;
const BLOCK_TAG = /<(?:br|\/p|\/div|\/li|\/h\d)\b[^<>]{0,300}>/gi;
const HTML_TAG = /<\/?[a-z][^<>]{0,300}>/gi;

/** Chats write *bold*, _italic_ and ~struck~; inside a name or an address these signs are letters. */
const stripChatMarkup = (text: string) =>
  text.replace(/[*_~`]+/g, (marks, at: number) => {
    const isInside = /[\w/@.-]/.test(text[at - 1] ?? '') && /[\w/@]/.test(text[at + marks.length] ?? '');
    return isInside ? marks : '';
  });

/** What chats put before a message that is copied: "[10:42, 02/11/2026] Thabo: ", "02/11/2026, 10:42 - Thabo: " */
const CHAT_MESSAGE_HEADER =
  /^(?:\[[\d/.:-]{4,10},? [\d/.:-]{4,10}(?: ?[ap]m)?\]|[\d/.-]{8,10}, [\d:]{4,8}(?: ?[ap]m)? -) [^:\n]{1,40}: /gim;

/** "ngo 9 ekuseni", "10:00 hoseng", "7 saans" */
const MORNING_TIME = /(\d) ?(?:ekuseni|hoseng|soggens|vm)\b/gi;
const EVENING_TIME = /(\d) ?(?:emini|ntambama|kusihlwa|ebusuku|mantsiboya|smiddags|saans|nm)\b/gi;

/** "150 rand", "ZAR 150", "Entrance fee: 150" */
const RAND_AMOUNT = /\b(\d{2,5}) ?(?:rands?|bucks|zar)\b|\bzar ?(?=\d)/gi;
const LABELED_PRICE =
  /\b((?:entry|entrance|admission|cover|price|cost|damage|tickets?|toegang)(?: (?:fee|charge|price))? ?[:=–-] ?)(?=\d{2,4}(?: ?(?:pp|per person|each|p\/p))?(?: ?[,.|/;)]| ?$)(?!\d))/gim;

/** No announcement is longer; whoever pastes a book gets its beginning read. */
const MAX_TEXT_LENGTH = 10_000;

/** What was pasted, as plain lines. No run of whitespace is longer than two, so that no search through them takes long. */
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
    .replace(CHAT_MESSAGE_HEADER, '')
    .replace(/\b([ap])\.m\b\.?/gi, '$1m')
    .replace(RAND_AMOUNT, (_, amount = '') => `R${amount}`)
    .replace(LABELED_PRICE, '$1R')
    .replace(MORNING_TIME, '$1am')
    .replace(EVENING_TIME, '$1pm')
    .replace(/\b(\d\d?)\.(\d\d) ?(?=[ap]m\b)/gi, '$1:$2');

/** A full stop after these belongs to them, as it does after one and two letters. */
const ABBREVIATION_PATTERN =
  'sat|sun|mon|tues?|wed|thurs?|fri|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec|vol|feat|pres|prof|rev|mrs|str|ave|cnr|tel|incl|ext';
const FULL_STOP_PATTERN = `(?:\\b(?!(?:${ABBREVIATION_PATTERN})\\.)[a-zà-ÿ]{3,}|\\d(?:pp|[ap]m|km|ish)?)[)"”]?\\.`;
const EMOJI_PATTERN = '[\\u2600-\\u27bf\\ud83c-\\ud83e]';
const SENTENCE_END = new RegExp(
  `(${FULL_STOP_PATTERN}|[!?]|${EMOJI_PATTERN}[^\\s\\w]*) +(?!${EMOJI_PATTERN})`,
  'gi',
);
/** Sentences; in chats an emoji ends one too. */
export const splitSentences = (line: string) => line.replace(SENTENCE_END, '$1\n').split('\n');

const MIN_SPLIT_LENGTH = 80;
/** Its lines. Chat messages tell everything in one: then each sentence is one. */
export const splitLines = (text: string) =>
  text
    .split('\n')
    .map(clean)
    .flatMap((line) => (line.length < MIN_SPLIT_LENGTH ? line : splitSentences(line)))
    .filter(Boolean);

/** The first letters of a text; never half an emoji, which no backend would store. */
export const truncateText = (text: string, maxLength: number) =>
  text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '');

const MAX_LINE_LENGTH = 300;

/** Letters and digits of all scripts; the ranges between them hold signs, and emoji lie above. */
const LETTER_RANGES = 'a-zA-Z0-9\\u00c0-\\u1fff\\u3040-\\ud7ff';
const LEADING_ORNAMENTS = new RegExp(`^[^${LETTER_RANGES}('"“‘#]+`);
const TRAILING_ORNAMENTS = new RegExp(`[^${LETTER_RANGES})'"”’.!?…]+$`);

/** A line without the emoji, dashes and stars around it. */
export const stripOrnaments = (line: string) =>
  truncateText(line, MAX_LINE_LENGTH).replace(LEADING_ORNAMENTS, '').replace(TRAILING_ORNAMENTS, '');

/** The text with a blank in place of everything that would be taken for something else. */
export const blankOut = (text: string, ...patterns: RegExp[]) =>
  patterns.reduce((rest, pattern) => rest.replace(pattern, ' '), text);

const PROSE_WORDS =
  /\b(?:with|come|join|we|us|our|your|you|best|biggest|don['’]?t|miss|bring|expect|enjoy|experience|featuring|presents|ready|get)\b/i;
export const looksLikeProse = (text: string) => text.split(/\s+/).length > 5 && PROSE_WORDS.test(text);
export const isSentence = (text: string) =>
  text.length > 60 || /[a-z]{2}\.$/.test(text) || looksLikeProse(text);
