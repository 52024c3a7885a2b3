import { invalidPriceText } from '../core/money/amount';
import { excessLengthText, MAX_LENGTHS } from '../core/text/limits';
import { linkProblem } from '../core/text/linkProblem';
import { shortDate } from '../core/time/dates';
import { formatClock, likelyEnd, localDay, weekdayOf } from '../core/time/time';
import { MAX_EVENT_DAYS } from '../data/events/eventHours';
import { parseTimeToMinutes } from '../data/events/feeds/playOrder';
import { countDays, missingStartProblem, morningEndWarning, NIGHT_END_HOUR } from './eventTimes';
import { findInvalidPrice, unnamedPriceProblem } from './formPrices';
import {
  MAX_LIST_ENTRIES,
  MAX_NAME_LIST_LENGTH,
  MAX_TICKET_TIERS,
  MAX_TIER_NAME_LENGTH,
  MAX_TOUR_NAME_LENGTH,
  type PostForm,
} from './postForm';
import { SHORT_WEEKDAYS } from './recurrence';
import { hasUnfinishedSlot, UNFINISHED_SLOT_MESSAGE } from './scheduleSlots';
import { completeStopsByDate, isStopUnfinished, stopLabel, toStopForm } from './tour/tourStops';

export type PostStep = 1 | 2 | 3;

/** Fields that a validation message can scroll to. */
export const FORM_FIELDS = [
  'title',
  'description',
  'address',
  'city',
  'date',
  'stops',
  'price',
  'capacity',
  'ticketUrl',
  'contactPhone',
  'contactEmail',
] as const;
export type Field = (typeof FORM_FIELDS)[number];

/** Fields that are picked instead of typed. */
export const PICKER_FIELDS: readonly Field[] = ['date', 'stops'];

export interface FormProblem {
  errorText: string;
  /** Step that contains the invalid field. */
  step?: PostStep;
  field?: Field;
}

const MISSING_TITLE: FormProblem = {
  errorText: 'Event title is required — give your Yolv a name.',
  step: 1,
  field: 'title',
};
const MISSING_VENUE: FormProblem = {
  errorText: 'Venue / address is required so people know where to show up.',
  step: 1,
  field: 'address',
};

const NO_DATE: FormProblem = { errorText: 'Pick a date so people can plan ahead.', step: 1, field: 'date' };

type TextLimit = [name: string, text: string, maxLength: number, step: PostStep, field?: Field];

const texts = (form: PostForm): TextLimit[] => [
  ['title', form.title, MAX_LENGTHS['events.title'], 1, 'title'],
  ['description', form.description, MAX_LENGTHS['events.description'], 1, 'description'],
  ['address', form.address, MAX_LENGTHS['events.venue_name'], 1, 'address'],
  ['city', form.city, MAX_LENGTHS['events.city'], 1],
  ['secret headliner', form.secretAct, MAX_LENGTHS['events.secret_act'], 1],
  ['contact number', form.contactPhone, MAX_LENGTHS['events.contact_phone'], 1],
  ['contact email', form.contactEmail, MAX_LENGTHS['events.contact_email'], 1],
  ['tour name', form.tourName, MAX_TOUR_NAME_LENGTH, 1],
  ...(form.isTour ? form.tourStops : []).flatMap((stop): TextLimit[] => [
    ["stop's address", stop.venue, MAX_LENGTHS['events.venue_name'], 1, 'stops'],
    ["stop's city", stop.city, MAX_LENGTHS['events.city'], 1, 'stops'],
    ["stop's ticket link", stop.ticketUrl, MAX_LENGTHS['events.ticket_url'], 1, 'stops'],
  ]),
  ['ticket link', form.ticketUrl, MAX_LENGTHS['events.ticket_url'], 3],
  ...[form.clansText, form.surnamesText, form.careersText, form.villagesText].map(
    (names): TextLimit => ['list of names', names, MAX_NAME_LIST_LENGTH, 3],
  ),
  ...form.extraTiers.map(({ name }): TextLimit => ["ticket tier's name", name, MAX_TIER_NAME_LENGTH, 3]),
];
const listLimits = (
  form: PostForm,
): [name: string, entries: unknown[], maxEntries: number, step: PostStep][] => [
  ['dates', form.customDates, MAX_LIST_ENTRIES, 1],
  ['stops', form.isTour ? form.tourStops : [], MAX_LIST_ENTRIES, 1],
  ['schedule slots', form.scheduleItems, MAX_LIST_ENTRIES, 2],
  ['categories', form.selectedCategories, MAX_LIST_ENTRIES, 2],
  ['ticket tiers', form.extraTiers, MAX_TICKET_TIERS, 3],
];

/** Returns a problem if a text or list exceeds the database's limits. */
function sizeProblem(form: PostForm): FormProblem | null {
  for (const [name, text, maxLength, step, field] of texts(form)) {
    const excess = excessLengthText(text, maxLength);
    if (excess) return { errorText: `The ${name} is ${excess}.`, step, field };
  }
  for (const [name, entries, maxEntries, step] of listLimits(form))
    if (entries.length > maxEntries)
      return { errorText: `An event has at most ${maxEntries} ${name}.`, step };
  return null;
}

/** Returns whether the event still needs a date. A tour doesn't: each stop has its own. */
export const isDateMissing = ({ isTour, pickedDate }: PostForm) => !isTour && !pickedDate;

/** Returns the first problem of the first step. */
export function detailsProblem(form: PostForm): FormProblem | null {
  const { title, posterMode, description, address } = form;
  if (!title.trim()) return MISSING_TITLE;
  const size = sizeProblem(form);
  if (size?.step === 1) return size;
  if (!posterMode && !description.trim())
    return {
      errorText: 'Describe the vibe — what makes this Yolv special?',
      step: 1,
      field: 'description',
    };
  if (isDateMissing(form)) return NO_DATE;
  if (posterMode) return null;
  // The stops of a tour have their own venues.
  const hasLocation = address.trim() || (form.isTour && completeStopsByDate(form.tourStops).length > 1);
  return hasLocation ? null : MISSING_VENUE;
}

/**
 * Returns a message if a slot or league of the second step is unfinished, since it would be missing from the
 * event.
 */
export function unfinishedInputProblem(form: PostForm): FormProblem | null {
  const league = form.newLeague.trim();
  if (hasUnfinishedSlot(form)) return { errorText: UNFINISHED_SLOT_MESSAGE };
  return league && !form.competitionId
    ? { errorText: `The league “${league}” is not there yet. Press Create beside its name, or clear it.` }
    : null;
}

export const areDetailsComplete = ({ title, posterMode, address, isTour, tourStops }: PostForm) =>
  title.trim().length > 2 &&
  (posterMode || address.trim().length > 3 || (isTour && completeStopsByDate(tourStops).length > 1));

const isUpcoming = (form: PostForm, now: Date) => {
  const end = likelyEnd({
    event_date: form.pickedDate,
    event_time: form.timeSet ? formatClock(form.pickedHour, form.pickedMinute) : null,
    end_date: form.endDate,
    end_time: form.endTimeSet ? formatClock(form.endHour, form.endMinute) : null,
  });
  return !!end && end > now;
};

/** Returns a problem if the first date doesn't fit the series, e.g. because it was changed afterwards. */
function recurrenceProblem(form: PostForm): FormProblem | null {
  const { isRecurring, recurrence_type, recurrence_days, recurrenceEndDate, customDates, pickedDate } = form;
  if (!isRecurring || !pickedDate) return null;
  const toProblem = (errorText: string): FormProblem => ({ errorText, step: 1, field: 'date' });
  const weekday = weekdayOf(pickedDate);
  if (recurrence_type === 'weekly' && recurrence_days.length && !recurrence_days.includes(weekday)) {
    const days = recurrence_days.map((day) => SHORT_WEEKDAYS[day]).join(', ');
    return toProblem(
      `It repeats on ${days}, but begins on a ${SHORT_WEEKDAYS[weekday]}. Pick another date, or repeat it on that day too.`,
    );
  }
  if (recurrence_type === 'custom')
    return customDates[0] < pickedDate
      ? toProblem(
          `It takes place on ${shortDate(customDates[0])} already. Make that its first date, or remove it.`,
        )
      : null;
  return recurrenceEndDate && recurrenceEndDate < pickedDate
    ? toProblem('The series ends before it begins. Pick a later series end date, or none.')
    : null;
}

function dateProblem(form: PostForm, now: Date): FormProblem | null {
  const days = countDays(form.pickedDate, form.endDate);
  if (days > MAX_EVENT_DAYS)
    return { errorText: 'An event lasts a year at most. Pick an earlier end date.', step: 1, field: 'date' };
  const ending = morningEndWarning(form);
  const lateSlot = form.scheduleItems.find(
    ({ day, time }) => day === days && (parseTimeToMinutes(time) ?? 0) >= NIGHT_END_HOUR * 60,
  );
  if (ending && lateSlot)
    return { errorText: `“${lateSlot.title.trim()}” is after the end. ${ending}`, step: 1, field: 'date' };
  if (isUpcoming(form, now)) {
    const errorText = missingStartProblem(form);
    return errorText ? { errorText, step: 1, field: 'date' } : recurrenceProblem(form);
  }
  if (!form.pickedDate) return NO_DATE;
  const isToday = form.pickedDate === localDay(now);
  return {
    errorText: isToday
      ? 'That time is over already today. Pick a later time, or another day.'
      : 'That day is over already. Pick a new date, or an end date if it is still on.',
    step: 1,
    field: 'date',
  };
}

function tourProblem(form: PostForm, now: Date): FormProblem | null {
  const toProblem = (errorText: string): FormProblem => ({ errorText, step: 1, field: 'stops' });
  const stops = completeStopsByDate(form.tourStops);
  if (stops.length < 2) return toProblem('A tour needs at least 2 stops — each with a venue and a date.');
  const unfinishedIndex = form.tourStops.findIndex(isStopUnfinished);
  if (unfinishedIndex >= 0)
    return toProblem(`Stop ${unfinishedIndex + 1} still needs a venue and a date. Fill it in or remove it.`);
  const link = stops.map(({ ticketUrl }) => linkProblem(ticketUrl)).find(Boolean);
  if (link) return toProblem(link);
  const pastStop = stops.find((stop) => !stop.storedAs && !isUpcoming(toStopForm(form, stop), now));
  return pastStop ? toProblem(`The stop ${stopLabel(pastStop)} is over already. Pick a later date.`) : null;
}

export const ageRangeProblem = ({ ageMin, ageMax }: Pick<PostForm, 'ageMin' | 'ageMax'>) =>
  ageMax > 0 && ageMin > ageMax
    ? `Nobody is from ${ageMin} and up to ${ageMax} years old. Change one of the two ages.`
    : null;

/** Returns a message for capacity 0, which the database reads as "unlimited". */
const capacityProblem = ({ capacity }: Pick<PostForm, 'capacity'>) =>
  capacity && !Number(capacity)
    ? 'A capacity of 0 lets nobody in. For no limit, leave the capacity empty.'
    : null;

/** Returns the first problem that prevents posting. */
export function postProblem(form: PostForm, userId: string | undefined, now: Date): FormProblem | null {
  const { title, posterMode, address, mediaItems, isTour } = form;
  if (!title.trim()) return MISSING_TITLE;
  if (!isTour && !posterMode && !address.trim()) return MISSING_VENUE;
  const size = sizeProblem(form);
  if (size) return size;
  const timeProblem = isTour ? tourProblem(form, now) : dateProblem(form, now);
  if (timeProblem) return timeProblem;
  if (posterMode && !mediaItems.length)
    return { errorText: 'Upload your poster — in poster mode it carries all the details.', step: 2 };
  const age = ageRangeProblem(form);
  if (age) return { errorText: age, step: 3 };
  const link = linkProblem(form.ticketUrl);
  if (link) return { errorText: link, step: 3, field: 'ticketUrl' };
  const price = findInvalidPrice(form);
  if (price !== undefined) return { errorText: invalidPriceText(price), step: 3, field: 'price' };
  const priceProblem = unnamedPriceProblem(form);
  if (priceProblem) return { errorText: priceProblem, step: 3, field: 'price' };
  const capacity = capacityProblem(form);
  if (capacity) return { errorText: capacity, step: 3, field: 'capacity' };
  return userId ? null : { errorText: 'Sign in required to post a Yolv.' };
}
