import { clean } from './text';

const SOLAR = /\bsolar(?:[- ]?powered)?\b/;
const UPS = /\b(?:ups|inverter|battery backup)\b/;
const GENERATOR = /\b(?:generator|genny|back-?up power|load[- ]?shedding proof|power back-?up)\b/;

/** Returns the power backup for load-shedding. */
export function parsePower(text: string) {
  const line = text.toLowerCase();
  if (SOLAR.test(line)) return 'solar';
  if (UPS.test(line)) return 'ups';
  return GENERATOR.test(line) ? 'generator' : null;
}

const SECRET_ACT_PATTERN = 'secret headliner|special guest|mystery guest|surprise (?:act|guest|headliner)';
const NAMED_SECRET = new RegExp(`(?:${SECRET_ACT_PATTERN})\\s*[:–-]\\s*([^\\n,.|]{2,60})`, 'i');
const UNNAMED_SECRET = new RegExp(`\\b(?:${SECRET_ACT_PATTERN}|tba headliner)\\b`, 'i');

const UNANNOUNCED_NAME = /^(?:tb[ac]|to be|will be|revealed|announced|coming)\b/i;

export function parseSecretAct(text: string) {
  const name = clean(NAMED_SECRET.exec(text)?.[1] ?? '');
  return name && !UNANNOUNCED_NAME.test(name) ? name : UNNAMED_SECRET.test(text) ? 'TBA' : '';
}

const SEATS_PATTERN =
  '(?:seats?|spots?|places?|spaces?|people|persons?|guests?|pax|tickets|mats|bikes|pairs|teams|participants|delegates|entries|(?!(?:beers|burgers|coolers|stallholders|trailers|winners)\\b)[a-z]{2,}ers)';
/**
 * Matches "Only 80 seats!", "RSVP (80 seats)", "Max 15 runners", "Limited to 25 people" and "Max 20", but
 * neither "max 5 people per car" nor "only 12 tickets left".
 */
const CAPACITY = new RegExp(
  `\\b(?:(?:only|just|limited to|capped at|maximum(?: of)?|max\\.?|strictly|capacity:?|for) (\\d{1,5}) ${SEATS_PATTERN}|(?:limited to|capacity(?: of|:)?) (\\d{1,5})|max\\.? (\\d{1,5})(?= {2}|$)|(\\d{1,5}) ${SEATS_PATTERN} (?:only|available|max(?:imum)?)|(?<=\\(|^| {2}|[|•] )(\\d{1,5}) (?:seats|spots|places|spaces)(?=\\)|$| {2}))\\b(?! left| per| a (?:car|team|table)|[^.!?\\n]{0,20}\\bfree\\b)`,
  'i',
);
const GROUP_SIZE =
  /\b(?:per|a) (?:car|team|table|group|booth)\W*$|\b(?:teams?|tables?|booths?) (?:of|for)\W*$/i;

/** Returns the maximum number of guests. */
export function parseCapacity(text: string) {
  const match = CAPACITY.exec(text);
  if (!match || GROUP_SIZE.test(text.slice(0, match.index))) return null;
  return Number(match.slice(1).find(Boolean)) || null;
}

const AGE_RANGE = /\bage[sd]?\s*:?\s*(\d\d)\s*(?:[-–]|to)\s*(\d\d)\b/;
const AGE_RANGE_IN_YEARS = /\b(\d\d)\s*(?:[-–]|to)\s*(\d\d)\s*(?:years?|yrs?|yo|year[- ]olds?)\b/;

/** Matches "Speed dating 30-45" and "singles (35–50)". */
const AGE_RANGE_OF_SINGLES =
  /\b(?:singles|dating|mingle)\b[^\d.!?]{0,12}(\d\d)\s*(?:[-–]|to)\s*(\d\d)s?(?![:\dh]| ?[ap]m)\b/;

export function parseAgeRange(text: string) {
  const line = text.toLowerCase();
  const [min, max] = (
    AGE_RANGE.exec(line) ??
    AGE_RANGE_IN_YEARS.exec(line) ??
    AGE_RANGE_OF_SINGLES.exec(line) ??
    []
  )
    .slice(1)
    .map(Number);
  return min >= 13 && max <= 99 && min < max ? { min, max } : { min: 0, max: 0 };
}

/** Matches "All ages welcome until 22:00" and "no under 18s after 9pm". */
export const TEMPORARY_AGE_RULE =
  /\b(?:all ages|family[- ]?friendly|kids|children|under[- ]?1\d(?:['’]?s)?|1[68] ?\+)(?! free\b)[^\d.,;|•·]{0,30} (?:until|till?|before|after) \d+(?:[:h]\d\d)?/gi;

const UNDER_AGE_PATTERN = "(?:under|onder|u|o(?=/))[-/ ]?(?:the age of )?(1[3-9]|[23]\\d)(?:['’]?s)?";
const NOT_ADMITTED_PATTERN =
  '(?:not (?:be )?(?:allowed|permitted|admitted)|no (?:entry|entrance|admission|admittance)(?! (?:fee|charge)))';
const MIN_AGE = new RegExp(
  [
    // "20+ vendors" isn't an age limit. Lines are joined by two spaces, so a time or "DJs:" may follow a lone
    // "18+".
    '\\b(18|21|20|16)\\s*(?:y(?:ea)?rs?\\s*)?\\+(?! ?\\d+\\b(?!:))(?! ?(?:local |live )?(?:artists|acts|bands|brands|djs|exhibitors|(?:food )?trucks|years of|performers|stalls|stands|vendors|wines)\\b)',
    `\\b(?:no|geen) (?:one |persone? |persons? |people |kids |kinders |children )?${UNDER_AGE_PATTERN}`,
    `\\b${UNDER_AGE_PATTERN}[\\s:–-]+(?:(?:are|is|will|strictly) )*${NOT_ADMITTED_PATTERN}\\b`,
    // A line with only "23+"
    '(?:^| {2})([23]\\d) ?\\+(?= {2}|$)',
    'over\\s?(18|21)',
    '\\bage (?:restriction|limit):? (1[3-9]|[23]\\d)\\b',
    'over (1[3-9]|[2-4]\\d)s\\b',
    // Right of admission reserved, parental guidance
    '\\b(?:roar|right of admission reserved|pg|snvl)[ :–-]*(1[3-9]|21)\\b',
    '(?:strictly|ages?) (1[3-9]|[2-4]\\d)\\+',
    '\\b([2-4]\\d)\\+ (?:only|strictly)',
    '\\b(18|21)s?\\s*(?:y(?:ea)?rs?\\s*)?(?:and|&) (?:over|older|above|up)\\b',
  ].join('|'),
);

/**
 * "Adults only R50, kids free" is a price and "adults only after 9" a time, but "adults only after party" is
 * an age limit.
 */
const ADULTS_ONLY =
  /🔞|\badults?[- ]only\b(?! ?(?:[:–-] ?)?(?:r ?)?\d| (?:after|pay|area|bar|pool|section|tickets?)\b(?![ -](?:party|crawl)))/i;

/** Returns the minimum age. */
export function parseAge(text: string) {
  const [, ...ages] = MIN_AGE.exec(text.toLowerCase()) ?? [];
  return Number(ages.find(Boolean)) || (ADULTS_ONLY.test(text) ? 18 : null);
}
