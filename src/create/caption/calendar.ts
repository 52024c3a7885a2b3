/** From January on, in English, Afrikaans and isiZulu. */
const MONTHS = [
  'jan january januarie januwari',
  'feb february februarie februwari',
  'mar march mrt maart mashi',
  'apr april ephreli',
  'may mei meyi',
  'jun june junie juni',
  'jul july julie julayi',
  'aug august augustus agasti',
  'sep sept september septhemba',
  'oct october okt oktober okthoba',
  'nov november novemba',
  'dec december des desember disemba',
].map((names) => names.split(' '));
export const MONTH = `(?:${MONTHS.flat().join('|')})`;
export const monthNumber = (name: string) => MONTHS.findIndex((names) => names.includes(name)) + 1;

/** From Sunday on, in English, Afrikaans, isiZulu, isiXhosa, Sesotho and Setswana. */
export const WEEKDAYS = [
  'sundays? sonda[ge] sonto cawe sontaha tshipi',
  'mondays? maanda[ge] msombuluko mvulo mantaha mosupologo',
  'tuesdays? dinsda[ge] lwesibi[ln]i labobedi',
  'wednesdays? woensda[ge] lwesithathu laboraro',
  'thursdays? donderda[ge] lwesine labone',
  'fridays? vryda[ge] lwesihlanu labo(?:hl|tlh)ano',
  'saturdays? saterda[ge] mgqibelo moqebelo lamatlhatso',
].map((names) => names.replaceAll(' ', '|'));
export const SHORT_WEEKDAYS = [
  'sun(?! (?:arena|city|international|valley))',
  'mon',
  'tues?',
  'wed',
  'thu(?:rs?)?',
  'fri',
  'sat',
];
/** "ngoMgqibelo", "iSonto" */
export const ON = '(?:ng[oe]|[ui])?';
export const WEEKDAY = `(?:${ON}(?:${WEEKDAYS.join('|')})|${SHORT_WEEKDAYS.join('|')})`;

/** "14 November", "Nov 14", "14/11" */
export const DAY = `(?:(?:\\d{1,2}\\s*[-–—&]\\s*)?\\d{1,2}(?:st|nd|rd|th)?\\s*(?:of\\s+)?${MONTH}|${MONTH}\\s+\\d{1,2}|\\d{1,2}/\\d{1,2}(?:/\\d+)?)`;

/** "20:00", "20h00", "8:30 pm", "8pm", "19h" */
export const CLOCK =
  '(?:\\d{1,2}\\s*(?:[:h]\\s*\\d\\d(?!:)(?:\\s*[ap]m)?|[ap]m)|(?:1[3-9]|2[0-3])h(?![a-z\\d]))';
