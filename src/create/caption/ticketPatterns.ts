import { DATE_PATTERN, MONTH_PATTERN, TIME_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { TOWN_PATTERN } from './towns';

/** Groups that pay a reduced price. */
export const REDUCED_PRICE_GROUPS_PATTERN =
  'kids?|child(?:ren)?|kinders?|bana|izingane|abantwana|teens?|juniors?|youth|scholars?|skoliere|leerders|learners|students?|(?:under|onder)[- ]?\\d+s?|[uo]/\\d+s?|u\\d\\d|pensioners?|pensionarisse|senior(?: citizen)?s?|siblings';
/** Groups that pay the full price. */
export const FULL_PRICE_GROUPS_PATTERN =
  'adults?|volwassenes?|abadala|batho ba ba[hg]olo|grown[- ]?ups?|grootmense|non[- ]?members?|guests|visitors|every(?:one|body) else';
/**
 * Groups that may have their own price. "Ladies night" and "Men's breakfast" are excluded: all guests can
 * attend.
 */
export const SPECIAL_PRICE_GROUPS_PATTERN = `(?:${REDUCED_PRICE_GROUPS_PATTERN}|ladies|girls|women|dames|gents|guys|men|members?|lede|spectators?|toeskouers?)(?!['’]|\\s+(?:night|day)\\b)`;
export const GUESTS_PATTERN = `(?:${FULL_PRICE_GROUPS_PATTERN}|${SPECIAL_PRICE_GROUPS_PATTERN})`;

/** Words for entry in price lists. */
export const ENTRY_PATTERN =
  'entry|entrance|admission|cover|tickets?|toegang|ingang|igeyithi|thereafter|daarna';
/** Names of ticket tiers. */
export const TIER_PATTERN =
  'early ?birds?|phase\\s*\\d|pre-?sale|voorverkope?|voorverkoop|general admission|general|algemeen|gen|ga|reg|standard|golden circle|golden|goue sirkel|table booking|tables?(?: (?:of|for) (?:\\d+|four|six|eight|ten|twelve))?|booth|group(?: of \\d+\\+?)?|students?|couples|couple|door|deur|at the gate|gate|hek|(?:\\d[- ])?[a-z]+ pass|(?:day|weekend) tickets?|(?:dag|naweek)kaartjies?|full weekend|(?:\\d(?:st|nd|rd|th)|first|second|third|final) release';
/** Words that distinguish prices. Alone, as in "5km run, R50", they don't name a ticket. */
export const TICKET_DIFFERENCE_PATTERN = `first \\d+(?: [a-z]+)?|${GUESTS_PATTERN}|parents?|famil(?:y|ies)(?: of \\d+)?|public|singles?|doubles?|teams?|standing|seated|ringside|front row|grandstand|bleachers|pavilion|balcony|level \\d|regular|normal|online|pre-?sold|(?:pre|late)[- ]?entr(?:y|ies)|on the (?:day|night)|\\d+(?:[.,]\\d+)? ?(?:km|m|miles?)`;
/** Words that can precede an entry price, including the event's type, date, time and town. */
export const PRICE_CONTEXT_PATTERN = `v?vip|\\w*kaartjies?|(?:per|a) (?:person|persoon|head|kop)|fee|fooi|price|prys|koste|costs?|investment|how much|hoeveel|(?:energy )?exchange|damage|donation|donasie|contribution|pay|registration|only|just|suggested|after|class|course|workshop|session|show|concert|party|tour|hike|run|${WEEKDAY_PATTERN}|${DATE_PATTERN}|${TIME_PATTERN}|${TOWN_PATTERN}`;

/** Words that don't distinguish one ticket from another. */
export const GENERIC_TICKET_PATTERN = `${ENTRY_PATTERN}|\\w*kaartjies?|fee|fooi|price|prys|koste|costs?|investment|how much|hoeveel|(?:energy )?exchange|damage|donation|donasie|contribution|pay|registration|only|just|suggested|or|class|course|workshop|session|show|concert|party|tour|hike|run|event|after|na|the (?:week|day|night)|the|is|from|for|at|a|vanaf|monyako|tjhelete|ya`;

/** Things sold besides tickets, prizes and discounts. */
export const EXTRAS_PATTERN =
  'inyama|food(?= from\\b)|ribs|bat hire|vleis|cooler ?box(?:es)?|coolers?|cooler ?bags?|koel(?:boks(?:e)?|houers?|sakke?)|parking|parkering|drinks?|shots?|beers?|bottles?|cool ?drinks?|rolls?|plates?|packs?|t-?shirts?|(?:camp )?chairs?|blankets?|transport|hubbly|hookah|prizes?(?!-giving)|prize money|raise|winner|jackpot|coffee|adoptions?|flat whites?|cappuccinos?|raffles?|lucky draws?|jugs?|glass|popcorn|snacks?|kotas?|vetkoek|programmes?|merch(?:andise)?|hoodies?|sponsorships?|sponsors?|gazebos?|lockers?|hire|rentals?|jumping castles?|springkaste\\w+|kits?|face ?painting|min(?:imum)? spend|raised|lift ?clubs?|lifts?|wins|(?:1st|2nd|3rd|first|second|third)(?: (?:place|prize)|(?=\\W*$))|(?:single )?supplements?|bunn(?:y|ies)(?: chows?)?|boer(?:ie|ewors)\\w*|scones?|hot ?dogs?|melktert|koeksisters?|stall ?holders?|vendors?|exhibitors?|traders?|(?:text)?books?(?=\\W*$)|pizzas?|slices|burgers?|(?:cup)?cakes?|stalls?|buckets?|hampers?|(?:bar )?tabs?|deposit|corkage|pairings?|camping(?! (?:pass|ticket))|rides|win';

const DEADLINE_PATTERN = `(midnight|\\d{1,2}(?:[:h]\\d\\d)?(?: ?[ap]m|h|st|nd|rd|th)?(?: ${MONTH_PATTERN})?)\\b`;
/** Matches "before 4pm", "till 15 Dec" and "b4 midnight". */
export const BEFORE_DEADLINE_PATTERN = `(?:before|b4|voor|until|till?) ${DEADLINE_PATTERN}`;
export const AFTER_DEADLINE_PATTERN = `(?:after|na) ${DEADLINE_PATTERN}`;
