import { preferSpecificCategory } from './caption/keywords';
import { type ParsedPoster, parsePosterText } from './caption/parsePosterText';
import { parseRelativeDay } from './caption/relativeDay';
import { FULL_PRICE_GROUPS_PATTERN } from './caption/ticketPatterns';
import type { ExtraTier, PostForm } from './postForm';

const isFieldEmpty = (value: PostForm[keyof PostForm]) =>
  typeof value === 'string' ? !value.trim() : Array.isArray(value) ? !value.length : !value;

/** Names for the standard price. If prices rise, the last one is the door price. */
const GENERAL_ADMISSION = new RegExp(
  `^(?:general|gen|ga|general admission|algemeen|standard|reg|regular|normal|drop[- ]?in|${FULL_PRICE_GROUPS_PATTERN}|after .*)$`,
  'i',
);
const DOOR_PRICE_NAME = /^(?:at the )?(?:door|gate|deur|hek)$/i;
/** The standard price, unless there are tickets for several days. */
const DAY_TICKET_NAME = /^(?:day (?:ticket|pass)|dagkaartjie)$/i;
const SEVERAL_DAYS = /\b(?:weekend|naweek\w*|days|season)\b/i;

/**
 * Splits prices into the entry price and tiers. The lowest price isn't the entry price: "Early Bird R120,
 * General R180" costs R180 later.
 */
function splitEntryAndTiers({ price, entryPrice, vipPrice, vvipPrice, extraTiers }: ParsedPoster) {
  // "R100 at the gate" is the standard price if there is no other ticket.
  const isOnlyTier = extraTiers.length === 1 && extraTiers[0].price === String(price);
  const doorTier = isOnlyTier ? extraTiers.find(({ name }) => DOOR_PRICE_NAME.test(name)) : undefined;
  const isOneDay = !extraTiers.some(({ name }) => SEVERAL_DAYS.test(name));
  const dayTier = isOneDay ? extraTiers.find(({ name }) => DAY_TICKET_NAME.test(name)) : undefined;
  const general = extraTiers.find(({ name }) => GENERAL_ADMISSION.test(name)) ?? dayTier ?? doorTier;
  const isGeneral = ({ name, price: tierPrice }: ExtraTier) =>
    tierPrice === general?.price && GENERAL_ADMISSION.test(name);
  if (general)
    return {
      entry: general.price,
      tiers: extraTiers.filter((tier) => tier !== general && !isGeneral(tier)),
    };
  const isTierPrice = [vipPrice, vvipPrice, ...extraTiers.map((tier) => Number(tier.price))].includes(price);
  return { entry: String(entryPrice ?? (isTierPrice ? '' : price) ?? ''), tiers: extraTiers };
}

/**
 * Fills empty fields from a parsed announcement. Only dates, times and free entry replace existing values.
 */
export function applyParsed(form: PostForm, parsed: ParsedPoster, now: number) {
  const changes: Partial<PostForm> = {};
  const labels: string[] = [];
  const replaced: string[] = [];

  const fill = <K extends keyof PostForm>(label: string, field: K, value: PostForm[K]) => {
    if (isFieldEmpty(value) || !isFieldEmpty(form[field])) return;
    changes[field] = value;
    labels.push(label);
  };
  const replace = (label: string, hasValue: boolean, values: Partial<PostForm>) => {
    const isNew = (Object.keys(values) as (keyof PostForm)[]).some((field) => values[field] !== form[field]);
    if (hasValue && isNew) replaced.push(label);
    Object.assign(changes, values);
    labels.push(label);
  };

  const { date, endDate, time, endTime, extraTiers, lineup } = parsed;
  // "Free entry before 10pm, R100 after" isn't free for all guests.
  const isFree = parsed.isFree && !extraTiers.some(({ name }) => name.startsWith('After '));
  const hasPrice = isFree || !isFieldEmpty(form.entryPrice);
  const { entry, tiers } = hasPrice ? { entry: '', tiers: extraTiers } : splitEntryAndTiers(parsed);
  fill('title', 'title', parsed.title);
  fill('description', 'description', parsed.description);
  fill('venue', 'address', parsed.address);
  fill('city', 'city', parsed.city);
  if (date) {
    replace('date', !!form.pickedDate, { pickedDate: date });
    // The end date belongs to the start date.
    if (endDate) replace('end date', !!form.endDate, { endDate });
    else if (form.endDate && form.pickedDate !== date) changes.endDate = null;
  }
  if (time) replace('time', form.timeSet, { pickedHour: time.h, pickedMinute: time.m, timeSet: true });
  if (endTime)
    replace('end time', form.endTimeSet, { endHour: endTime.h, endMinute: endTime.m, endTimeSet: true });
  if (isFree) replace('free entry', !isFieldEmpty(form.entryPrice), { entryPrice: '0' });
  else fill('price', 'entryPrice', entry);
  fill('VIP price', 'vipPrice', String(parsed.vipPrice ?? ''));
  fill('VVIP price', 'vvipPrice', String(parsed.vvipPrice ?? ''));
  fill('phone', 'contactPhone', parsed.phone);
  fill('email', 'contactEmail', parsed.email);
  fill('tickets link', 'ticketUrl', parsed.ticketUrl);
  fill('min age', 'ageMin', parsed.ageMin);
  fill('max age', 'ageMax', parsed.ageMax);
  fill('capacity', 'capacity', String(parsed.capacity ?? ''));
  fill('category', 'selectedCategories', parsed.categories);
  fill('event format', 'eventType', parsed.eventType);
  fill('load-shedding power', 'powerBackup', parsed.powerBackup);
  fill('good to know', 'eventTags', parsed.eventTags);
  fill('secret headliner', 'secretAct', parsed.secretAct);
  fill(`${tiers.length} ticket tier${tiers.length > 1 ? 's' : ''}`, 'extraTiers', tiers);
  fill(
    `${lineup.length}-act lineup`,
    'scheduleItems',
    lineup.map((act, index) => ({ ...act, id: `scan-${now}-${index}` })),
  );
  return { changes, labels, replaced };
}

export interface FormFillResult {
  changes: Partial<PostForm>;
  /** Lists filled and replaced fields, shown above the form. */
  fillNotice: string;
}

export function fillFromText(
  form: PostForm,
  text: string,
  source: 'text' | 'poster' = 'text',
): FormFillResult {
  const parsed = parsePosterText(text, new Date());
  // "This Friday" is a guess, so it doesn't replace a selected date.
  const date = parsed.date ?? (form.pickedDate ? null : parseRelativeDay(text, new Date()));
  const categories = preferSpecificCategory(parsed.categories, text);
  const { changes, labels, replaced } = applyParsed(form, { ...parsed, date, categories }, Date.now());
  const filled = `Filled ${labels.length}: ${labels.join(', ')} — please double-check as you go.`;
  return {
    changes,
    fillNotice: !labels.length
      ? `Read the ${source} but couldn't pull clear details — please fill them in.`
      : replaced.length
        ? `${filled} Replaced what you had: ${replaced.join(', ')}.`
        : filled,
  };
}
