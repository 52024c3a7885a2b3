/** January first, in English, Afrikaans and isiZulu. */
const MONTH_NAMES = [
  'jan january januarie januwari',
  'feb february februarie februwari',
  'mar march mrt maart mashi',
  'apr april ephreli',
  'may mei meyi',
  'jun june junie juni',
  'jul july julie julayi',
  'aug august augustus agasti',
  'sep sept september septhemba',
  'oct october okt oktober okthoba eyedwarha kweyedwarha',
  'nov november novemba eyenkanga kweyenkanga',
  'dec december des desember disemba eyomnga kweyomnga',
].map((names) => names.split(' '));
/** "2 Jan Smuts Avenue" is an address. */
export const MONTH_PATTERN = `(?:(?!jan smuts)(?:${MONTH_NAMES.flat().join('|')}))`;
/**
 * Expects a whole name in lower case: "sept" gives 9. An unknown name gives 0, because findIndex
 * returns -1.
 */
export const monthNumber = (name: string) => MONTH_NAMES.findIndex((names) => names.includes(name)) + 1;

/** Sunday first, in English, Afrikaans, isiZulu, isiXhosa, Sesotho and Setswana. */
export const WEEKDAY_PATTERNS = [
  'sundays? sonda[ge] sonto caw[ea] sontaha tshipi lamorena',
  'mondays? maanda[ge] msombuluko mvulo ma?ntaha mosupologo',
  'tuesdays? dinsda[ge] lwesibi[ln]i labobedi',
  'wednesdays? woensda[ge] lwesithathu laboraro',
  'thursdays? donderda[ge] lwesine labone',
  'fridays? vryda[ge] lwesihlanu labo(?:hl|tlh)ano',
  'saturdays? saterda[ge] mgqibelo mo(?:qe|ki)belo lamatlhatso mugqivela mugivhela',
].map((names) => names.replaceAll(' ', '|'));
/**
 * Sunday first as well: dates.ts pairs both lists by index, so their order must stay the same.
 * "Sun" has guards because it is also part of place names, such as "Sun City".
 */
export const SHORT_WEEKDAY_PATTERNS = [
  '(?<!(?:southern|morula|coast|bay) )sun(?! (?:arena|city|international|valley))',
  'mon',
  'tues?',
  'wed',
  'thu(?:rs?)?',
  'fri',
  'sat',
];
/** Prefixes of Nguni weekday names: "ngoMgqibelo", "iSonto". */
export const WEEKDAY_PREFIX_PATTERN = '(?:ng[oe]|[ui])?';
/**
 * Has no word boundaries of its own, so users add them where "mon" must not match in "month". It
 * captures nothing, which keeps the group numbers of the surrounding patterns. Full names come
 * first: in "runs until sunday 27 march", matching just "sun" would leave "day 27 march", and
 * parseRunEnd accepts a date only at the very start of the rest.
 */
export const WEEKDAY_PATTERN = `(?:${WEEKDAY_PREFIX_PATTERN}(?:${WEEKDAY_PATTERNS.join('|')})|${SHORT_WEEKDAY_PATTERNS.join('|')})`;

/** Matches "14 November", "Nov 14" and "14/11". */
export const DATE_PATTERN = `(?:(?:\\d{1,2}\\s*[-–—&]\\s*)?\\d{1,2}(?:st|nd|rd|th)?\\s*(?:(?:of|van)\\s+|ku-?|ka-?|ngo-?)?${MONTH_PATTERN}|${MONTH_PATTERN}\\s+\\d{1,2}|\\d{1,2}/\\d{1,2}(?:/\\d+)?)`;

/** Matches "20:00", "20h00", "8:30 pm", "8pm" and "19h". */
export const TIME_PATTERN = `(?:\\d{1,2}\\s*(?:[:h]\\s*\\d\\d(?!:| ${MONTH_PATTERN}\\b)(?:\\s*[ap]m)?|[ap]m)|(?:1[3-9]|2[0-3])h(?![a-z\\d]))`;
