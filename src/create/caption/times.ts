import { PHONE_NUMBERS } from './contacts';
import { MONTH_PATTERN, TIME_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { blankOut } from './text';
import { PRICE_AMOUNTS } from './tickets';

export interface ClockTime {
  h: number;
  m: number;
}

interface TimeRange {
  start: ClockTime;
  end: ClockTime | null;
  /** Whether the text names the weekday of the end: "Starts Sat 14:00, ends Sun 12:00". */
  hasEndDay?: boolean;
  /** End on the first day, if each day has its own hours. */
  firstDayEnd?: ClockTime | null;
}

/** Includes plain numbers, which are times only next to another time or after "from". */
const HOUR_PATTERN = '\\d{1,2}(?:[:h.]\\d\\d|h)?\\s*(?:[ap]m)?';
const RANGE_PATTERN = "(?:[-–—→]|->|to|['’]?till?|until|tot|kuze kube|ho isa(?: ka)?|kuya (?:ku|ko)-?)";
const HOUR_RANGE = new RegExp(`\\b(${HOUR_PATTERN})\\s*${RANGE_PATTERN}\\s*(${HOUR_PATTERN})`, 'g');
const PLAIN_TIME = new RegExp(`\\b${TIME_PATTERN}\\b`);
const LABELED_TIME = new RegExp(
  `(?:doors?|gates|from|start(?:s|ing)?|time|@)\\s*:?\\s*(${HOUR_PATTERN})`,
  'g',
);

/** Matches "7pm - midnight". */
const TO_MIDNIGHT = new RegExp(
  `(\\b${HOUR_PATTERN}\\s*${RANGE_PATTERN}\\s*|\\b(?:till?|until|tot) )(?:midnight|middernag)\\b`,
  'g',
);

/** Matches the times in "Ladies free till 11pm", "R100 b4 10pm" and "R150 after 9pm". */
export const PRICE_DEADLINE = new RegExp(
  `\\b(?:(?:before|b4|voor|until|['’]?till?)\\s+${HOUR_PATTERN}|after ${TIME_PATTERN})`,
  'gi',
);
/**
 * "Happy hour 5-7pm", "Call 8am – 4pm", "On sale 1 December 9am": use these times only if the text contains
 * no others.
 */
const UNRELATED_TIMES = new RegExp(
  `\\b(?:gallery|opening|trading|shop) hours.{0,80}?(?= {2}|$)|\\b(?:happy hours?|office(?: hours)?|load[- ]?shedding|call|(?<!\\b(?:there|here|seated|arrive|in) )by|on sale|clos(?:es?|ing)|(?:bookings?|box office) opens?)(?: (?:from )?${WEEKDAY_PATTERN})?[\\s:,–-]*(?:(?:from|between|opens|at) )?(?:${HOUR_PATTERN}\\s*(?:${RANGE_PATTERN}|and)\\s*)?${TIME_PATTERN}`,
  'g',
);
/** "19:00 till late, ends 02:00". Sales and happy hours can have an end as well. */
const END_TIME = new RegExp(
  `(^| {2}|[.!?|•·]|${TIME_PATTERN}|\\blate\\b(?:[^.!?]{0,40}[,(–-])?)(\\W{0,5})\\b(?:ends?|ending|finish(?:es)?|closes?|done|back|home|return|klaar|eindig|(?:music|sound|lights) (?:off|out|stops?|ends?))(?: at| by)?\\W{1,3}(${WEEKDAY_PATTERN}\\W{1,3})?(${TIME_PATTERN})`,
);
/** "5.30 for 6pm": guests arrive at 17:30. */
const PLAIN_ARRIVAL_TIME =
  /\b([5-9])(?:[:.h](\d\d))? ?(?:for|vir) ?[5-9][:.h][0-5]\d\b(?! ?[ap]m)|\b([5-9])[:.h]([0-5]\d) ?(?:for|vir) ?[5-9]\b(?! ?[ap]m|[:.h]\d)/g;
const ARRIVAL_TIME = /\b(\d{1,2})(?:[:.h](\d\d))? ?(?:for|vir) \d{1,2}(?:[:.h]\d\d)? ?([ap]m)\b/g;
/**
 * "9 in the morning", "7:30 die aand". "12 at night" is excluded because it means 0:00, and "5/11 in the
 * evening" is a date.
 */
const PARTS_OF_DAY: [RegExp, string][] = [
  [
    /(?<!\/)\b(0?[1-9]|1[0-2])(?:[:.h](\d\d))?(?: ?[ap]m)?(?: ?o['’]?clock| ?uur)? (?:in the morning|die oggend|soggens)\b/gi,
    'am',
  ],
  [
    /(?<!\/)\b(0?[1-9]|1[01])(?:[:.h](\d\d))?(?: ?[ap]m)?(?: ?o['’]?clock| ?uur)? (?:in the (?:afternoon|evening)|at night|die (?:middag|aand)|saans)\b/gi,
    'pm',
  ],
];
const HOUR_NAMES = [
  'one een',
  'two twee',
  'three drie',
  'four vier',
  'five vyf',
  'six ses',
  'seven sewe',
  'eight agt',
  'nine nege',
  'ten tien',
  'eleven elf',
  'twelve twaalf',
].map((names) => names.split(' '));
const HOUR_NAME_PATTERN = `(?:${HOUR_NAMES.flat().join('|')})`;
const hourNumber = (name: string) =>
  HOUR_NAMES.findIndex((names) => names.includes(name.toLowerCase())) + 1 || Number(name);
const PART_OF_DAY_PATTERN =
  '(?:in the (?:morning|afternoon|evening)|at night|die (?:oggend|middag|aand)|soggens|smiddags|saans)';
/** Matches the hour in "half past seven", "seven o'clock" and "sewe die aand". */
const HOUR_NAME = new RegExp(
  `(?<=\\b(?:half past|(?:quarter|kwart) (?:past|to|oor|voor)) )${HOUR_NAME_PATTERN}\\b|\\b${HOUR_NAME_PATTERN}(?= ?(?:o['’]?clock|uur|${PART_OF_DAY_PATTERN})\\b)`,
  'gi',
);
/** Matches "half agt die aand", which is 19:30. */
const AFRIKAANS_HALF_HOUR = new RegExp(
  `\\bhalf (${HOUR_NAME_PATTERN})(?= (?:die (?:oggend|middag|aand)|soggens|smiddags|saans)\\b)`,
  'gi',
);
/** Matches "two till six". */
const HOUR_NAME_RANGE = new RegExp(
  `\\b(${HOUR_NAME_PATTERN}) (till?|until|tot) (${HOUR_NAME_PATTERN})\\b`,
  'gi',
);
const convertHourNames = (text: string) =>
  text
    .replace(HOUR_NAME_RANGE, (_, from, until, to) => `${hourNumber(from)} ${until} ${hourNumber(to)}`)
    .replace(AFRIKAANS_HALF_HOUR, (_, hour) => `${hourNumber(hour) - 1 || 12}:30`)
    .replace(HOUR_NAME, (name) => String(hourNumber(name)));

/** Matches the hour in "every Sunday morning at 8" and "Friday evening from 7". */
const HOUR_AFTER_PART_OF_DAY = new RegExp(
  `\\b((morning|oggend)s?|evenings?|nights?|aand|tonight|vanaand),? (?:at|@|om|from|vanaf) (\\d\\d?)(?!\\d|[:.h/]\\d| ?[ap]m\\b| ?(?:[-–—]|to|tot|till?|until|for|vir) ?\\d|(?:st|nd|rd|th)\\b| ${MONTH_PATTERN}\\b)`,
  'gi',
);
const completeHourAfterPartOfDay = (
  all: string,
  partOfDay: string,
  morning: string | undefined,
  hour: string,
) =>
  Number(hour) > (morning ? 4 : 3) && Number(hour) < 12
    ? `${partOfDay} at ${hour}${morning ? 'am' : 'pm'}`
    : all;

/** "half past 3" and "quarter to 7" alone are ambiguous between day and night. */
const SPOKEN_TIME = new RegExp(
  `\\b(half past|(?:quarter|kwart) (?:past|to|oor|voor)) (\\d{1,2})(?= ?[ap]m\\b| ?(?:for|vir|${RANGE_PATTERN}) ?\\d{1,2}(?:[:.h]\\d\\d)? ?[ap]m\\b)`,
  'gi',
);
function spokenToClock(phrase: string, hour: string) {
  if (/^half/i.test(phrase)) return `${hour}:30`;
  return / (?:past|oor)$/i.test(phrase) ? `${hour}:15` : `${Number(hour) - 1 || 12}:45`;
}
/** Matches "Saturday mornings 8-12". */
const MORNING_RANGE = /\bmornings?,? (\d|1[01]) ?[-–] ?(\d|1[0-2])\b(?! ?(?:[:.h/]|[ap]m|years|yrs))/g;
/** "Half 8" means 7:30 or 8:30 depending on the region, so ignore it. */
const AMBIGUOUS_TIMES =
  /\b(half(?: past)?|quarter (?:past|to)|kwart (?:oor|voor)) \d{1,2}(?: ?[ap]m)?\b(?![:.h]\d)/g;
/**
 * Hours without "am", "pm" or minutes are times after these words: "⏰ 9 - 4", "gates from 3", "8 till late".
 * "@ 8" and "at 7" may be in the morning or evening.
 */
const CLOCK_LABEL =
  '(?:[⏰⌚⏱]|\\ud83d[\\udd50-\\udd67]|\\b(?:time|tyd|isikhathi|ixesha|nako)\\b\\s*[:–-]?|\\b(?:from|vanaf|kusukela|doors?|gates|gate(?= open)|hekke|deure)(?: (?:open|oop|from|at|ngo))*:?)\\s*';
const NOT_AN_HOUR = `(?!\\d|\\s*(?:[:/%+]|h(?![a-z])|\\.\\d|[ap]m\\b|[-–]\\s*\\d|st\\b|nd\\b|rd\\b|th\\b|km\\b|${MONTH_PATTERN}\\b)| ?[a-z]+s\\b)`;
/** Also matches "Sat 31 Oct, 8-12" and "this Saturday 8-1". */
const PLAIN_HOUR_RANGE = new RegExp(
  `(${CLOCK_LABEL}|(?:\\d(?:st|nd|rd|th)? ?|\\bof )${MONTH_PATTERN}(?: 20\\d\\d)?\\s*(?:[,|•·@]|//)?\\s*|\\d[/.]\\d\\d?[/.]\\d{2,4}\\s*(?:[,|•·@]|//)?\\s+|\\b(?:${WEEKDAY_PATTERN}(?:,? (?:the )?\\d\\d?(?:st|nd|rd|th))?|(?:the|every|each) month)\\s*[,|•·@]?\\s*)(\\d\\d?)\\s*${RANGE_PATTERN}\\s*(\\d\\d?)${NOT_AN_HOUR}`,
  'gi',
);
/** "At 3" is in the afternoon; "at 8" may be in the morning or evening. */
const AFTERNOON_HOUR = /(?<=(?:\bat|@|\bom|\bngo) ?)([1-5])(?= *(?:$|[,!|•]|\.(?!\d)| {2}))/gim;
/** "8 til 2", but neither "ages 6 till 12" nor "teams of 4 until 6". */
const SPOKEN_HOUR_RANGE = new RegExp(
  `(?<!\\b(?:age[sd]?|grades?|gr|graad|of|under|onder|r) ?)(?<![\\d:./-])\\b([1-9]|1[0-2])([:h.][0-5]\\d)? (?:till?|until|tot) (\\d\\d?)${NOT_AN_HOUR}`,
  'gi',
);
/** "10 to 12:30" starts at 10:00. */
const HOUR_BEFORE_END =
  /(?<![\d:./-])\b([7-9]|1\d|2[0-3])(?= (?:to|till?|until|tot) \d\d?[:h]\d\d\b(?! ?[ap]m))/gi;
const PLAIN_HOUR_AFTER_LABEL = new RegExp(
  `(${CLOCK_LABEL})(\\d\\d?)(?!\\s*${RANGE_PATTERN}\\s*\\d)${NOT_AN_HOUR}`,
  'gi',
);
const PLAIN_HOUR_TILL_LATE = /(?<![\d:./-]|r ?)\b(\d\d?)(?= ?(?:[-–]|till?|until|tot) ?(?:late|laat|l8)\b)/gi;
const EVENING_WORDS =
  /\b(?:night|nite|nyt|tonight|evening|party|nightclub|club night|djs?|vanaand|aand|ebusuku|kusihlwa|jol|groove|late|dinner|gig|comedy|show(?= \d))\b/i;

/** Adds "am" or "pm" to a plain hour. Returns it unchanged if both are possible. */
function completeHour(hour: string, isEvening: boolean) {
  const number = Number(hour);
  if (number === 12 || (number >= 1 && number <= 6)) return `${hour}pm`;
  if (number >= 7 && number <= 11 && isEvening) return `${hour}pm`;
  return number === 10 || number === 11 ? `${hour}am` : hour;
}

/** "9 - 4" lasts from morning to afternoon, "2 - 6" is in the afternoon, "7 - 10" could be either. */
function completeHourRange(from: string, to: string, isEvening: boolean) {
  const [start, end] = [Number.parseInt(from, 10), Number.parseInt(to, 10)];
  if (start < 1 || start > 12 || end < 1 || end > 12) return null;
  if (start >= 7 && start < 12 && (end < start || end === 12) && !isEvening) return `${from}am-${to}pm`;
  if (start === 12 || start < 7)
    return `${from}pm-${to}${end !== 12 && (end > start || start === 12) ? 'pm' : 'am'}`;
  return isEvening ? `${from}pm-${to}${end > start && end !== 12 ? 'pm' : 'am'}` : null;
}

/** Matches the start in "Dinner from 6:30", but neither "06:30" nor an end or a range. */
const SHORT_CLOCK_TIME =
  /(?<!(?:till?|until|tot|to|[-–—:.\d]) ?)\b([5-9][:.h][0-5]\d)\b(?! ?(?:[ap]m|hrs|[-–—]|till?|until|tot?|for|vir)|[:.\d])/gi;
/** "5:30 onwards" is in the afternoon, unless the text names the morning. */
const AFTERNOON_START =
  /(?<![\d:./-])\b([1-6][:.h][0-5]\d)(?= (?:onwards?|till? late|until late|tot laat)\b)/gi;
const MORNING_WORDS =
  /\b(?:morning|sunrise|ekuseni|oggend|breakfast|(?<!\bon )sale|run|hardloop|race|ride|hik(?:e|ing)|trail\w*|walk|marathon|am)\b|\dam\b/i;

/** Matches the hour in "back by 8 so you can still make work". */
const PLAIN_HOUR_OF_RETURN = new RegExp(
  `(?<=\\b(?:(?:back|done|finished|home|klaar|terug) (?:by|at|om|teen)|(?:finish(?:es)?|ends)(?: (?:by|at))?) )\\d\\d?${NOT_AN_HOUR}`,
  'gi',
);
/** Matches the hour in "be there by 6 sharp". */
const SHARP_HOUR = /(?<![\d:./-])\b\d\d?(?= sharp\b)/gi;

/** Matches "8uur" and "8 o'clock". */
const OCLOCK = /(?<![\d:./-])\b(\d\d?) ?(?:uur|o['’]?clock)\b/gi;

/** Matches "8am–12" and "7pm till 2". */
const PLAIN_END_HOUR = new RegExp(
  `(?<![\\d:./-])\\b((\\d\\d?)(?:[:.h]\\d\\d)? ?([ap])m ?${RANGE_PATTERN} ?)(\\d\\d?)(?= *(?:$|[,.;!|•·)]| {2}|(?:on|at(?! night))\\b))`,
  'gim',
);
/** Matches the end in "Boot sale 7am-12 in the parking area". */
const PLAIN_END_HOUR_BEFORE_WORD = new RegExp(
  `(?<![\\d:./-])\\b((\\d\\d?)(?:[:.h]\\d\\d)? ?([ap])m(?:[-–—]| (?:till?|until|tot) ))(\\d\\d?)(?= [a-z])(?! ?(?:years?|yrs|jaar|at night)\\b)${NOT_AN_HOUR}`,
  'gi',
);
/** Returns the next time at this hour after the start: "7pm till 2" ends at 2am. */
function completeEndHour(startHour: string, startHalf: string, endHour: string) {
  const isPm = startHalf.toLowerCase() === 'p';
  const isLater = Number(endHour) % 12 > Number(startHour) % 12;
  return `${endHour}${isPm === isLater ? 'pm' : 'am'}`;
}

function completePlainHours(text: string) {
  const isMorning = MORNING_WORDS.test(text);
  const isEvening = EVENING_WORDS.test(text) && !isMorning;
  return text
    .replace(PLAIN_END_HOUR, (all, start, startHour, half, endHour) =>
      Number(endHour) > 0 && Number(endHour) <= 12
        ? `${start}${completeEndHour(startHour, half, endHour)}`
        : all,
    )
    .replace(PLAIN_END_HOUR_BEFORE_WORD, (all, start, startHour, half, endHour) =>
      Number(endHour) > 0 && Number(endHour) <= 12
        ? `${start}${completeEndHour(startHour, half, endHour)}`
        : all,
    )
    .replace(PLAIN_HOUR_OF_RETURN, (hour) =>
      isMorning && Number(hour) > 5 && Number(hour) < 12 ? `${hour}am` : completeHour(hour, isEvening),
    )
    .replace(SHARP_HOUR, (hour) => completeHour(hour, isEvening))
    .replace(
      PLAIN_ARRIVAL_TIME,
      (_, hour, minutes, otherHour, otherMinutes) =>
        `${hour ?? otherHour}:${minutes ?? otherMinutes ?? '00'}${isMorning ? 'am' : 'pm'}`,
    )
    .replace(OCLOCK, (all, hour) => {
      const time = isMorning && Number(hour) < 12 ? `${hour}am` : completeHour(hour, isEvening);
      return time === hour ? all : time;
    })
    .replace(
      PLAIN_HOUR_RANGE,
      (all, label, from, to) =>
        `${label}${completeHourRange(from, to, isEvening) ?? all.slice(label.length)}`,
    )
    .replace(HOUR_BEFORE_END, '$1:00')
    .replace(
      SPOKEN_HOUR_RANGE,
      (all, hour, minutes = '', to) => completeHourRange(hour + minutes, to, isEvening) ?? all,
    )
    .replace(AFTERNOON_HOUR, '$1pm')
    .replace(PLAIN_HOUR_AFTER_LABEL, (_, label, hour) => `${label}${completeHour(hour, isEvening)}`)
    .replace(PLAIN_HOUR_TILL_LATE, (hour) => completeHour(hour, isEvening))
    .replace(AFTERNOON_START, isMorning ? '$1' : '$1pm')
    .replace(SHORT_CLOCK_TIME, isEvening ? '$1pm' : '$1');
}

/** Matches "about" in "till about 3pm". */
const APPROXIMATELY = /\b(?:about|around|approx\.?) (?=\d)/gi;

/** Matches "till 9ish" and "8ish". */
const APPROXIMATE_END = /\b(till?|until|tot|to) (\d\d?) ?-?ish\b/gi;
const APPROXIMATE_TIME = /\b(\d\d?) ?-?ish\b/gi;

/** Converts spoken times: "at about half past 7 in the evening" → "at 7:30pm". */
export const normalizeTimes = (text: string) =>
  completePlainHours(
    PARTS_OF_DAY.reduce(
      (line, [pattern, amOrPm]) =>
        line.replace(pattern, (_, hour, minutes) =>
          minutes ? `${hour}:${minutes}${amOrPm}` : `${hour}${amOrPm}`,
        ),
      convertHourNames(text),
    )
      .replace(HOUR_AFTER_PART_OF_DAY, completeHourAfterPartOfDay)
      .replace(SPOKEN_TIME, (_, pattern, hour) => spokenToClock(pattern, hour))
      .replace(APPROXIMATELY, '')
      .replace(APPROXIMATE_END, '$1 $2')
      .replace(APPROXIMATE_TIME, 'from $1'),
  );

/** Books of the Bible whose name is neither a first name nor a common word. */
const BIBLE_BOOKS = [
  'gen[ei]sis|exodus|eksodus|levitic?us|numeri|deuteronom(?:y|ium)|judges|rigters|kings|konings|chronicles|kronieke|nehemiah?',
  'psalms?|amahubo|proverbs|spreuke|ecclesiastes|prediker|song of (?:songs|solomon)|isaiah|jesaja|lamentations|ezekiel|esegiël',
  'habakkuk|habakuk|zephaniah|haggai|malachi|maleagi|handelinge|romans|romeine|corinthians|korinti[eë]rs|galatians|galasi[eë]rs',
  'ephesians|efesi[eë]rs|philippians|filippense|colossians|kolossense|thessalonians|tessalonisense|hebrews|hebre[eë]rs|revelations?|openbaring',
].join('|');
/**
 * "Judges 5:12", "John 3:16" and "(Matt 11:28)" aren't times. "James 19:00" is one: events start at full five
 * minutes.
 */
const BIBLE_VERSE = new RegExp(
  `\\b(?:(?:${BIBLE_BOOKS}) \\d{1,3}:\\d{1,3}|[a-zà-ÿ]{2,12} \\d{1,3}:\\d?[1-46-9](?=(?:[-–]\\d{1,3})?[)"”]))(?:[-–]\\d{1,3})?(?![\\d:]| ?[ap]m\\b)|\\b(?:john|johannes|luke|lukas|mark(?:us)?|matth?ew|matteus|joshua|josua|jeremiah?|joel|james|jakobus|peter|petrus) \\d{1,3}:\\d?[1-46-9](?![\\d:]| ?[ap]m\\b)`,
  'g',
);

/** "Sunset to 22:00" contains no start time. */
const END_AFTER_SUNSET = new RegExp(
  `\\b(?:sunset|sundown|dusk|sunrise|dawn)\\s*${RANGE_PATTERN}\\s*${TIME_PATTERN}`,
  'g',
);
/** Matches the end in "Class 19:00–20:00, then party till midnight". */
const END_OF_LAST_PART = new RegExp(
  `\\b(?:then|thereafter|afterwards|followed by)\\b[^.!?]{1,30}\\b(?:till?|until|tot) (${TIME_PATTERN})`,
);

/** Breaks during the event: "11h00, lunch 13h00 - 14h00" doesn't end at 14:00. */
const SIDE_EVENT_LABEL = /\b(?:lunch|dinner|supper|food)\W*$/;

const AGE_OR_GRADE_RANGE =
  /\b(?:age[sd]?|grades?|gr\.?|graad)\s*:?\s*\d{1,2}\s*(?:[-–]|to|tot)\s*\d{1,2}|\b\d{1,2}\s*(?:[-–]|to|tot)\s*\d{1,2}\s*(?:years?|yrs?|yo)\b/g;
const YEAR_NUMBERS = /\b20\d\d(?:-\d\d?-\d\d?)?\b/g;
/** Matches "12.03.2026", "12-03-2026" and "15/11". */
const NUMERIC_DATES = /\b\d{1,2}([./-])\d{1,2}\1\d{2,4}\b|(?<![\d/])\d{1,2}\/\d{1,2}(?![\d/]|\s*[ap]m)/g;
/** Matches "– Saturday" in "20:00 – Saturday 05:00". */
const WEEKDAY_OF_END = new RegExp(
  `(${TIME_PATTERN}\\s*${RANGE_PATTERN}\\s*)${WEEKDAY_PATTERN}\\s+(?=${TIME_PATTERN})`,
  'g',
);
/** Dates in front of a time: "31 Dec 21:00 – Fri 1 Jan at 05:00" contains two times. */
const DATE_MENTIONS = new RegExp(
  `(^|[^:.\\w])(?:(${WEEKDAY_PATTERN})[\\s,]*)?(?:(?:\\d{1,2}\\s*(?:[-–—&]|to|tot|until|and|en)\\s*(?:${WEEKDAY_PATTERN}\\s+)?)?\\d{1,2}(?:st|nd|rd|th)?\\s+${MONTH_PATTERN}|${MONTH_PATTERN}\\.?\\s*\\d{1,2}(?:\\s*[-–—]\\s*\\d{1,2})?(?:st|nd|rd|th)?(?!\\s*[-–—]\\s*\\d|[:h]|\\s*[ap]m))\\b(?:[\\s,]*20\\d\\d)?[\\s,@·]*(?:at\\s+)?`,
  'g',
);

/** Length of " ho isa ka ", the longest word for "until". */
const MAX_RANGE_LENGTH = 12;
const ENDS_WITH_RANGE = new RegExp(`${RANGE_PATTERN}\\s*$`);
/** Removes dates, but keeps weekdays in front of hours: "Fri 6 Nov 16:00-21:00 & Sat 7 Nov 9:00-14:00". */
const removeDates = (text: string) =>
  text.replace(DATE_MENTIONS, (_, before: string, weekday = '', index: number) =>
    ENDS_WITH_RANGE.test(text.slice(0, index + before.length).slice(-MAX_RANGE_LENGTH))
      ? `${before} `
      : `${before}${weekday} `,
  );

function parseClockTime(piece: string): ClockTime | null {
  const match = /(\d{1,2})\s*[:h.]\s*(\d\d)?\s*([ap]m)?/.exec(piece) ?? /(\d{1,2})()\s*([ap]m)/.exec(piece);
  if (!match) return null;
  const [hour, m] = [Number(match[1]), Number(match[2] || 0)];
  const h = match[3] === 'pm' && hour < 12 ? hour + 12 : match[3] === 'am' && hour === 12 ? 0 : hour;
  return h < 24 && m < 60 ? { h, m } : null;
}

/**
 * Parses the start of a time range. In "6-9pm" and "10:30 - 2pm", chooses the time of day that is closest to
 * the end.
 */
function parseStartTime(piece: string, endPiece: string) {
  const end = /[ap]m/.test(endPiece) ? parseClockTime(endPiece) : null;
  const plainHour = /^([1-9]|1[0-2])\s*(?:[:h.]\s*(\d\d))?\s*$/.exec(piece);
  if (!end || !plainHour) return parseClockTime(piece);
  const m = Number(plainHour[2] || 0);
  const length = (h: number) => (end.h * 60 + end.m - h * 60 - m + 1440) % 1440 || 1440;
  const morning = Number(plainHour[1]) % 12;
  return { h: length(morning) < length(morning + 12) ? morning : morning + 12, m };
}

/** Matches the end in "Gates open 10am, music till 10pm" and "19:00 (class), party till midnight". */
const END_IN_SAME_PHRASE = new RegExp(
  `${TIME_PATTERN}(?:(?!  |\\b(?:free|r ?\\d|ladies|kids|before|b4|entry|entrance|bar|kitchen)\\b)[^.!?]){1,40}\\b(?:till?|until|tot) (${TIME_PATTERN})`,
);
export const endsPastMidnight = (
  hours: (Pick<TimeRange, 'end' | 'hasEndDay'> & { start: ClockTime | null }) | null,
) =>
  !!hours?.end &&
  !!hours.start &&
  !hours.hasEndDay &&
  hours.end.h * 60 + hours.end.m <= hours.start.h * 60 + hours.start.m;

/**
 * Returns whether the event ends past midnight, or may do so: it starts in the evening and has no end time.
 */
export const mayEndPastMidnight = (hours: TimeRange | null) =>
  endsPastMidnight(hours) || (!!hours && !hours.end && hours.start.h >= 18);

/** Returns the minutes since 6:00, so that times after midnight sort last. */
const minutesSinceSix = ({ h, m }: ClockTime) => ((h + 18) % 24) * 60 + m;

const minutesBetween = (start: ClockTime, end: ClockTime) =>
  (end.h * 60 + end.m - start.h * 60 - start.m + 1440) % 1440;
const MAX_PARSED_EVENT_MINUTES = 18 * 60;

const WEEKDAY_AFTER = new RegExp(`^ ?\\(?${WEEKDAY_PATTERN}\\b(?! ?\\d)`);
const WEEKDAY_BEFORE = new RegExp(`\\b${WEEKDAY_PATTERN}[\\s:,]*$`);

/** Returns the earliest time range: "Afterparty 10pm till late, doors 6pm" starts at 18:00. */
function parseTimeRange(line: string): TimeRange | null {
  const [range, ...laterRanges] = [...line.matchAll(HOUR_RANGE)]
    .map(({ index, 0: { length }, 1: first, 2: last }) => ({
      hasWeekday: WEEKDAY_BEFORE.test(line.slice(0, index)) || WEEKDAY_AFTER.test(line.slice(index + length)),
      index,
      start: parseStartTime(first, last),
      end: parseClockTime(last),
    }))
    .filter(({ start }) => start);
  const before = range?.start ? line.slice(0, range.index) : line;
  const plainTime = parseClockTime(PLAIN_TIME.exec(blankOut(before, PRICE_DEADLINE))?.[0] ?? '');
  const labeledTime = [...before.matchAll(LABELED_TIME)]
    .map(([, piece]) => parseClockTime(piece))
    .find(Boolean);
  const [start] = [range?.start, plainTime, labeledTime]
    .filter((time) => !!time)
    .sort((a, b) => minutesSinceSix(a) - minutesSinceSix(b));
  if (!start) return null;
  const end = range?.start && range.end;
  // "Fri 17:00-22:00, Sat 12:00-22:00, Sun 12:00-18:00" ends on Sunday at 18:00.
  const areDays = laterRanges.length > 0 && [range, ...laterRanges].every(({ hasWeekday }) => hasWeekday);
  if (areDays) {
    const lastRange = laterRanges.at(-1)!;
    return {
      start: range.start ?? start,
      end: lastRange.end,
      hasEndDay: !endsPastMidnight(lastRange),
      firstDayEnd: range.end,
    };
  }
  // "Class 19:00 - 20:00, party 20:00 - 23:00" doesn't end at 20:00.
  const continuesLater =
    end && laterRanges.some((next) => next.start && minutesSinceSix(next.start) >= minutesSinceSix(end));
  const isSideEvent = start !== range?.start && SIDE_EVENT_LABEL.test(before);
  return { start, end: (!continuesLater && !isSideEvent && end) || null };
}

/** Returns the start time, and the end time if the text contains one. */
export function parseTime(text: string) {
  const textWithDigits = convertHourNames(text.toLowerCase());
  if (!/\d/.test(textWithDigits)) return null;
  const normalizedText = normalizeTimes(blankOut(textWithDigits, BIBLE_VERSE))
    .replace(AMBIGUOUS_TIMES, '$1')
    .replace(
      MORNING_RANGE,
      (_, from, to) => `${from}am-${to}${Number(to) > Number(from) && to !== '12' ? 'am' : 'pm'}`,
    )
    .replace(/\b(?:12 ?)?(?:noon|midday)\b/g, '12pm')
    .replace(WEEKDAY_OF_END, '$1')
    .replace(TO_MIDNIGHT, (_, before: string) => `${before}12am`)
    .replace(END_AFTER_SUNSET, ' ')
    .replace(ARRIVAL_TIME, (_, hour, minutes = '00', amOrPm) => `${hour}:${minutes}${amOrPm}`);
  const [, , , endDay, endTime = ''] = END_TIME.exec(normalizedText) ?? [];
  const ending =
    parseClockTime(endTime) ?? parseClockTime(END_IN_SAME_PHRASE.exec(normalizedText)?.[1] ?? '');
  const lastEnd = parseClockTime(END_OF_LAST_PART.exec(normalizedText)?.[1] ?? '');
  const line = blankOut(
    removeDates(normalizedText.replace(END_TIME, '$1$2')),
    PHONE_NUMBERS,
    PRICE_AMOUNTS,
    NUMERIC_DATES,
    AGE_OR_GRADE_RANGE,
    YEAR_NUMBERS,
  );
  const hours = parseTimeRange(blankOut(line, UNRELATED_TIMES)) ?? parseTimeRange(line);
  // "Happy hour 17:00, ends 19:00. DJ from 20:00" contains no end time of the event.
  const belongsToEvent =
    hours && ending && (endDay || minutesBetween(hours.start, ending) < MAX_PARSED_EVENT_MINUTES);
  return (
    hours && {
      ...hours,
      end: lastEnd ?? hours.end ?? (belongsToEvent ? ending : null),
      hasEndDay: hours.hasEndDay || (!hours.end && !!endDay),
    }
  );
}
