/** One blank for every run of whitespace, and none at the ends. */
export const clean = (text: string) => text.replace(/\s+/g, ' ').trim();

const INVISIBLE = /[\u00ad\u061c\u200b\u200c\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]|\ufe0f?\u20e3/g;
/** Bold and italic letters of their own, as font makers for captions produce them. */
const FANCY_LETTERS = /[\u{1d400}-\u{1d7ff}]/gu;
const BREAKING_TAG = /<(?:br|\/p|\/div|\/li|\/h\d)\b[^<>]{0,300}>/gi;
const TAG = /<\/?[a-z][^<>]{0,300}>/gi;

/** Chats write *bold*, _italic_ and ~struck~; inside a name or an address these signs are letters. */
const withoutChatMarks = (text: string) =>
  text.replace(/[*_~`]+/g, (marks, at: number) => {
    const isInside = /[\w/@.-]/.test(text[at - 1] ?? '') && /[\w/@]/.test(text[at + marks.length] ?? '');
    return isInside ? marks : '';
  });

/** What chats put before a message that is copied: "[10:42, 02/11/2026] Thabo: ", "02/11/2026, 10:42 - Thabo: " */
const SENT_BY =
  /^(?:\[[\d/.:-]{4,10},? [\d/.:-]{4,10}(?: ?[ap]m)?\]|[\d/.-]{8,10}, [\d:]{4,8}(?: ?[ap]m)? -) [^:\n]{1,40}: /gim;

/** "ngo 9 ekuseni", "10:00 hoseng", "7 saans" */
const MORNING = /(\d) ?(?:ekuseni|hoseng|soggens|vm)\b/gi;
const EVENING = /(\d) ?(?:emini|ntambama|kusihlwa|ebusuku|mantsiboya|smiddags|saans|nm)\b/gi;

/** "150 rand", "ZAR 150", "Entrance fee: 150" */
const RAND = /\b(\d{2,5}) ?(?:rands?|bucks|zar)\b|\bzar ?(?=\d)/gi;
const PRICE =
  /\b((?:entry|entrance|admission|cover|price|cost|damage|tickets?|toegang)(?: (?:fee|charge|price))? ?[:=–-] ?)(?=\d{2,4}(?: ?(?:pp|per person|each|p\/p))?(?: ?[,.|/;)]| ?$)(?!\d))/gim;

/** No announcement is longer; whoever pastes a book gets its beginning read. */
const MOST_READ = 10_000;

/** What was pasted, as plain lines. No run of whitespace is longer than two, so that no search through them takes long. */
export const readable = (pasted: unknown) =>
  withoutChatMarks(
    firstLetters(String(pasted ?? ''), MOST_READ)
      .replace(/\r\n?|[\u2028\u2029]/g, '\n')
      .replace(INVISIBLE, '')
      .replace(FANCY_LETTERS, (letter) => letter.normalize('NFKC'))
      .replace(BREAKING_TAG, '\n')
      .replace(TAG, ''),
  )
    .replace(/[^\S\n]/g, ' ')
    .replace(/\s{3,}/g, (run) => (run.includes('\n') ? '\n' : '  '))
    .replace(SENT_BY, '')
    .replace(/\b([ap])\.m\b\.?/gi, '$1m')
    .replace(RAND, (_, amount = '') => `R${amount}`)
    .replace(PRICE, '$1R')
    .replace(MORNING, '$1am')
    .replace(EVENING, '$1pm')
    .replace(/\b(\d\d?)\.(\d\d) ?(?=[ap]m\b)/gi, '$1:$2');

/** A full stop after these belongs to them, as it does after one and two letters. */
const SHORTENED =
  'sat|sun|mon|tues?|wed|thurs?|fri|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec|vol|feat|pres|prof|rev|mrs|str|ave|cnr|tel|incl|ext';
const FULL_STOP = `(?:\\b(?!(?:${SHORTENED})\\.)[a-zà-ÿ]{3,}|\\d(?:pp|[ap]m|km|ish)?)[)"”]?\\.`;
const EMOJI = '[\\u2600-\\u27bf\\ud83c-\\ud83e]';
const SENTENCE_END = new RegExp(`(${FULL_STOP}|[!?]|${EMOJI}[^\\s\\w]*) +(?!${EMOJI})`, 'gi');
/** Sentences; in chats an emoji ends one too. */
export const sentencesIn = (line: string) => line.replace(SENTENCE_END, '$1\n').split('\n');

const LONG_LINE = 80;
/** Its lines. Chat messages tell everything in one: then each sentence is one. */
export const linesOf = (text: string) =>
  text
    .split('\n')
    .map(clean)
    .flatMap((line) => (line.length < LONG_LINE ? line : sentencesIn(line)))
    .filter(Boolean);

/** The first letters of a text; never half an emoji, which no backend would store. */
export const firstLetters = (text: string, most: number) =>
  text.slice(0, most).replace(/[\ud800-\udbff]$/, '');

const LONGEST_LINE = 300;

/** Letters and digits of all scripts; the ranges between them hold signs, and emoji lie above. */
const LETTERS = 'a-zA-Z0-9\\u00c0-\\u1fff\\u3040-\\ud7ff';
const BEFORE = new RegExp(`^[^${LETTERS}('"“‘#]+`);
const AFTER = new RegExp(`[^${LETTERS})'"”’.!?…]+$`);

/** A line without the emoji, dashes and stars around it. */
export const withoutOrnaments = (line: string) =>
  firstLetters(line, LONGEST_LINE).replace(BEFORE, '').replace(AFTER, '');

/** The text with a blank in place of everything that would be taken for something else. */
export const without = (text: string, ...others: RegExp[]) =>
  others.reduce((rest, other) => rest.replace(other, ' '), text);

const PROSE =
  /\b(?:with|come|join|we|us|our|your|you|best|biggest|don['’]?t|miss|bring|expect|enjoy|experience|featuring|presents|ready|get)\b/i;
export const looksLikeProse = (text: string) => text.split(/\s+/).length > 5 && PROSE.test(text);
export const isSentence = (text: string) =>
  text.length > 60 || /[a-z]{2}\.$/.test(text) || looksLikeProse(text);
