import { DATE_PATTERN, WEEKDAY_PATTERN, WEEKDAY_PATTERNS } from './datePatterns';
import { isFactLine } from './facts';
import { isSentence, stripOrnaments } from './text';
import { BUILDING_PATTERN } from './towns';

/** Greetings at the start of a chat message. */
export const GREETING_PATTERN =
  'hi+|he+y+|hello|heita|aweh|yoh|(?:good )?(?:morning|evening|afternoon)(?= (?:all|everyone|everybody|fam|guys|family)\\b|[!,.])|good (?:morning|day|evening|afternoon)|dear|sawubona|sanibonani|molweni|dumelang|goeie(?:m[oô]re|dag|middag|naand)?|hallo|geagte|molo|eita|ekse|dumela|avuxeni|ndaa|tjo|sho+|yebo|awe|yho+|jo+h|sharp(?: fede)?(?=[!,. ]*(?:$|[A-Z]))|(?:siyabonga|re a leboga|thank you|dankie)(?=!)|ntwana|majita|bafwethu|haibo|eish|hola|howzit|haai|hosh|laduma|wena|heads up|beste(?= [a-z]+,)|ke nako(?=!)|ladies of [a-z]+(?=!)|hola|family(?=[!,.])|comrades(?= *(?:$|[!,.:&–-]|and\\b))|guys|fam|ladies (?:and|&) gent(?:s|lemen)';
/** Matches "We are back", "Hope you are well" and "Come thru!!". */
export const CALL_TO_ACTION =
  /^(?:we|it|you|let|this|that|hope|thank|dankie vir|so|are|who|no\b\W*$|don['’]?t|come|join|save|bring(?!-| back| ?(?:&|and|en|['’]?n['’]?) )|get|need|ngicela|sicela|kom|ons (?:soek|kort|benodig)|woza(?:ni)?|si[yz][ao]['’]?[a-z]+(?=!)|se[sz]['’][a-z]+(?=!))\b/i;
/** Matches "Who's keen for a sunrise hike??", which names the event. */
export const QUESTION_ABOUT_EVENT =
  /^(?:who(?:['’]?s| is| wants)|any(?:one|body|1)|wie['’]?s|wie is) (?:(?:is )?(?:keen|up|ready|down|lus|in|to (?:join|come to)) ?)(?:for|vir|to)? ?(?:(?:an?|the|'n) )?/i;

/** Matches the start of "You're invited to …" and "We're so excited to announce our first ever …". */
export const INVITATION =
  /^(?:(?:[a-z]+, )?(?:you(?:['’]re| are)|u (?:r|are)|ur) (?:all |cordially )?invited to|(?:(?:please|pls) )?join us [^.!?]{0,30}\bfor|(?:(?:just )?a (?:\w+ )?|(?:quick|friendly|gentle) )?reminder (?:that|of|about)|we(?:['’]re| are) back with|(?:please |pls )?come (?:and )?(?:support|see|celebrate)(?= (?:(?:an?|the|our|my)\b|[\w ]{2,30}['’]s ))|[^.!?,]{2,50} hosts(?= (?:an?|the|its|their)\b)|[^.!?,]{2,50} (?:cordially |warmly )?invites? (?:you|all|everyone|everybody)(?: all)? to|[^.!?,]{2,50} nooi (?:jou|julle|u|almal)(?: (?:almal|graag|hartlik))*(?: uit)? (?:na|vir)|[un]i?yamenywa!|we(?:['’]re| are) (?:\w+ )?(?:excited|happy|proud|thrilled) to (?:announce|present)|(?:(?:we|i)(?:['’]?(?:re|m))? |[^.!?,]{2,50} (?:is|are) )?(?:hosting|having|doing|throwing|planning|organi[sz]ing)(?= (?:an?|the|our|another)\b)|(?:please|pls|kindly) note(?: that)?|there will be|last (?:call|chance) for|it['’]?s(?: time for|(?= (?:an?|the|our)\b))) (?:(?:an?|the|our|its|their|another|ons|die|['’]n) )?(?:(?:very )?first(?: ever)? )?(?:annual )?/i;
/** Matches "Kasi Cinema presents:" in "Kasi Cinema presents: Sarafina!". */
const PRESENTER_PREFIX =
  /^.{2,45}?\b(?:presents?|PRESENTS?|brings you)\b\s*:?\s*(?:(?:an?|the) )?(?=["“'A-Z])/;
const QUOTED_NAME = /^["“]([^"“”]+)["”]$/;
/**
 * Matches the name in "Siyanimema nonke to our WOMEN OF FIRE CONFERENCE 2026": the rest of the line is a sentence
 * without other capitals.
 */
const CAPITALS_IN_SENTENCE =
  /^[A-Z]?[a-z'’]+(?: [a-z'’]+)+ ([A-Z][A-Z'’&-]+(?: [A-Z\d&][A-Z\d'’&-]*)+(?: (?:for|vir) [A-Z]\S+)?)(?=$|[ !.,])/;
const nameInSentence = (line: string) => {
  const name = CAPITALS_IN_SENTENCE.exec(line)?.[1];
  return name && EVENT_WORD.test(name) ? name : line;
};
/** Without a group, so that it can be used in other patterns. */
const EMOJI_PATTERN = '[\\p{Extended_Pictographic}\\p{Emoji_Modifier}\\u{fe0f}]';
export const GREETING_PREFIX = new RegExp(
  `^(?:${GREETING_PATTERN})\\b(?:[^.!?,]{0,20}?(?:[.!?,](?!\\w)|${EMOJI_PATTERN})+)?(?:\\s|${EMOJI_PATTERN})*`,
  'iu',
);
/** Words for events: "MASKANDI FESTIVAL", "Pool Party". */
export const EVENT_WORD =
  /\b(?:party|market|festival|fest|fees|concert|konsert|nights?|sessions?|jam|picnic|braai|brunch|dinner|lunch|breakfast|supper|potluck|shower|bazaar|basaar|kermis|tournament|toernooi|debate|talk|forum|awards|function|cup|run|ride|hike|walk|expo|fair|show|workshop|class|camp|launch|open house|birthday|turns \d+|bash|affair|meeting|meetup|sale|tour|experience|edition|mark|jol|sokkie|dans|umemulo|umgidi|umkhosi|umkhuleko|umthandazo|inkonzo|umtshato|umshado|umcimbi|umgubho|umhlangano|moletlo|mokete|imbizo|quiz|karaoke|cinema|screening|exhibition|conference|summit|unveiling|wedding|challenge|ball|gala|derby|match|final|reunion|auction|parade|retreat|bootcamp|clinic|lessons|swap|drive|day|dag)\b/i;
/**
 * Matches the start of "TONIGHT!! Pop-up set", "Reminder: annual meeting", "Don't forget: potluck" and "Thursday
 * is throwback night".
 */
const ANNOUNCEMENT_PREFIX = new RegExp(
  `^(?:(?:live )?(?:tonight|today|tomorrow|vanaand|vandag|môre|namhlanje|kusasa|kajeno|hosane|reminder|notice|last minute|quick one|don['’]?t forget|remember|onthou|save the date|postponed|rescheduled|(?:date|time|venue) change|new (?:date|time|venue)|update|(?:final|last) call|(?:\\w+ )?alert|(?:this |hierdie )?${WEEKDAY_PATTERN}(?: (?:ona|lo))?)(?: (?:only|morning|night|evening|oggend|aand))?\\W*(?:[!:\\])❗]|${EMOJI_PATTERN})\\W*(?=\\w)|(?:tonight|today) (?:at|@) [^:]{2,30}: |\\w+day is (?=\\w)|(?:tonight|today|tomorrow|${WEEKDAY_PATTERN})['’]s (?!the\\b)(?=\\w))`,
  'iu',
);
/** Removes the greeting in "Molo 👋🏿 Family day". "Hi all! We are back" contains no title. */
function stripGreeting(line: string) {
  const text = stripCalls(stripOrnaments(line.replace(GREETING_PREFIX, '').replace(ANNOUNCEMENT_PREFIX, '')));
  // "Sanibonani! Umgubho wosuku lwabesifazane." names the event, without a verb.
  const rest = text !== line && text.split(' ').length <= 5 ? text.replace(/\.$/, '') : text;
  const isName =
    (/^[A-Z\d]/.test(rest) || EVENT_WORD.test(rest)) && !CALL_TO_ACTION.test(rest) && !isSentence(rest);
  return isName ? rest : line;
}
/** Returns whether the text is a question: "Wie's lus vir 'n jol?" is an invitation, not a title. */
export const isQuestion = (name: string) => /\?[!?]*$/.test(name);
/**
 * Removes calls, questions and cries around a name: "Come thru!! Rooftop Rumba", "Ayeye! GQOM FEST", "Thabo
 * turns 30!! Come celebrate".
 */
function stripCalls(line: string) {
  const sentences = line.split(/(?<=[!?]) +/);
  const isCry = (sentence: string) => /^[A-Z]?[a-z]+!+$/.test(sentence) && /[A-Z]{3}/.test(line);
  const isCall = (sentence: string) =>
    CALL_TO_ACTION.test(sentence) || isQuestion(sentence) || isCry(sentence);
  const start = sentences.findIndex((sentence) => !isCall(sentence));
  const end = sentences.findLastIndex((sentence) => !isCall(sentence));
  return start < 0 ? line : sentences.slice(start, end + 1).join(' ');
}
/** Matches the end of "Book club 📚 at my flat". */
const REMARK_AFTER_EMOJI = new RegExp(
  `\\s*${EMOJI_PATTERN}+\\s+(?:\\(|(?:ages?|at|for|with|by|in|on|this|next|every|tonight|is|vir|met|op)\\b|[^•]+•).*$`,
  'iu',
);
/** Matches "Thabo's 30th 🎂 surprise so shhhh": a remark has no capitals, unlike the name. */
const LOWERCASE_REMARK = new RegExp(`^([A-Z]\\S*[a-z]\\S* [^]*?)\\s*${EMOJI_PATTERN}+\\s+[a-z][^A-Z]*$`, 'u');
/** Matches `"Umbala" ✨ new paintings by Nosipho` and `opening night ✨ "Umbala" ✨ new paintings`. */
const QUOTED_NAME_WITH_REMARK = new RegExp(
  `^(?:[^"“”]{1,40}${EMOJI_PATTERN}+ )?["“]([^"“”]{4,60})["”] ?(?:[–—-]|${EMOJI_PATTERN}+) (?:an?|new|the|'n|['’]n|nuwe|die)\\b.*$`,
  'u',
);
/** Matches the end of "Oom Gert se toer kom na julle toe!". */
const COMING_TO_YOU =
  / (?:(?:is )?(?:coming|comes) to|kom na) (?:you|julle|jou|your (?:town|city)|ons)\b[^.!?]{0,20}!*$/i;
/** Matches the date in "31 Dec - ALL WHITE PARTY". */
const DATE_PREFIX = new RegExp(
  `^\\W*(?:${WEEKDAY_PATTERN}[\\s,]+)?${DATE_PATTERN}(?:,? 20\\d\\d)? ?[-–—|•:·]+ ?(?=[A-Z“"][^\\d]{5})`,
  'i',
);
/** Matches "[SAVE THE DATE]" in front of a name. */
const TAG_PREFIX = /^\W*\[[^\]]{1,40}\]\s*(?=\w)/;
/** Matches the reply in "Dry January? Nope, WINE FEBRUARY". */
const REPLY_PREFIX = /^(?:no+|nope|nah|nee)(?: man)?[,.!] /i;
/** Returns the name in a line, without greeting, invitation and presenter. */
export const titleInLine = (line: string) =>
  nameInSentence(
    stripOrnaments(
      stripCalls(stripGreeting(stripOrnaments(line.replace(TAG_PREFIX, '').replace(DATE_PREFIX, '')))),
    ),
  )
    .replace(COMING_TO_YOU, '')
    .replace(QUOTED_NAME_WITH_REMARK, '$1')
    .replace(REPLY_PREFIX, '')
    .replace(QUESTION_ABOUT_EVENT, '')
    .replace(ANNOUNCEMENT_PREFIX, '')
    .replace(INVITATION, '')
    .replace(PRESENTER_PREFIX, '')
    .replace(REMARK_AFTER_EMOJI, '')
    .replace(LOWERCASE_REMARK, '$1')
    .replace(/ \(free\b[^()]*\)$/i, '')
    .replace(QUOTED_NAME, '$1');

const MAX_NAME_LENGTH = 40;
const HEADING_SEPARATOR = new RegExp(`\\s(?:[|•·–—-]|${EMOJI_PATTERN}+)\\s`, 'u');
/** Matches the end of "Woza Andries – State Theatre, Pretoria". */
const VENUE_BEHIND_DASH = new RegExp(`\\s[–—-]\\s[^–—]*\\b(?:${BUILDING_PATTERN}), `, 'i');
const BUILDING_WORD = new RegExp(`\\b(?:${BUILDING_PATTERN})\\b`, 'i');
const EMOJI_SEPARATOR = new RegExp(`\\s${EMOJI_PATTERN}+\\s`, 'u');
/** Removes the date and venue from a heading: "SUNSET SESSIONS | SAT 15 NOV". */
export function parseHeading(line: string) {
  const fullName = titleInLine(line);
  const start = stripOrnaments(fullName.split(HEADING_SEPARATOR)[0]);
  // "Eish load shedding can't stop us 😎 Candlelight Jazz" ends with the name.
  const afterEmoji = stripOrnaments(line).split(EMOJI_SEPARATOR).at(-1)!;
  if (GREETING_PREFIX.test(line) && /^[A-Z]\w+(?: [A-Z]\w+)+$/.test(afterEmoji)) return afterEmoji;
  // "Fun day at the dam 🎈 jumping castles, pony rides" starts with the name.
  const [name, remark] = fullName.split(EMOJI_SEPARATOR);
  if (remark && fullName.length > MAX_NAME_LENGTH && name.split(' ').length > 2) return stripOrnaments(name);
  const isVenueBehind = VENUE_BEHIND_DASH.test(fullName) && !BUILDING_WORD.test(start);
  return (isFactLine(fullName) && !isFactLine(start)) || isVenueBehind ? start : fullName;
}

/**
 * Matches the end of "Picnic this Saturday", "Picnic is back", "Picnic is coming to Durban", "Picnic ngeSonto"
 * and "Picnic postponed!".
 */
const NEWS_SUFFIX = new RegExp(
  `\\s@ ?[a-z].*$|,? opening (?:is|on)\\b.*$|[\\s,]+(?:(?:(?:is|has been) )?(?:postponed|rescheduled)|returns(?: to [a-z]+)?|is (?:(?:back|here|terug|on)(?: by popular demand)?|(?:coming|happening)\\b.*)|(?:on|this|dis|next|every|elke|hierdie) ${WEEKDAY_PATTERN}(?: (?:mornings?|evenings?|nights?|afternoons?|oggend|aand))?(?: (?:at|from|@|om|vanaf) \\d[\\d:h]*(?: ?[ap]m)?)?|(?:tmrw|tomorrow|tonight)(?: (?:morning|afternoon|evening|night))?|ng[oe]-?(?:${WEEKDAY_PATTERNS.join('|')}))(?: (?:guys|fam|everyone|all|people|peeps|mense))?!*$`,
  'i',
);
export const stripNews = (name: string) =>
  name
    .replace(/^the (?=[A-Z])/, '')
    .replace(NEWS_SUFFIX, '')
    .replace(/(?:\?+|(?<=[a-z]{3})\.)$/, '');
