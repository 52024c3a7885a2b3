/*
 * Finds the first thing that keeps a form from moving on or being posted, and returns it as a
 * message with the step and field where it can be mended, or null when nothing is wrong. The
 * checks for the details, for half-typed input and for posting share one form and keep no state.
 * Each stops at its first hit, so the order of the checks decides which message the user sees.
 * Posting repeats the title, venue and size checks, then adds those that need the current time,
 * the prices and the user.
 */
import { noPrice } from '../core/money/amount';
import { MOST, tooLong } from '../core/text/limits';
import { linkFault } from '../core/text/linkFault';
import { shortDate } from '../core/time/dates';
import { clock, likelyEnd, localDay, weekdayOf } from '../core/time/time';
import { minutesOf } from '../data/events/feeds/playOrder';
import { dayCount, endAlone, MORNING, morningEnd } from './days';
import { AUDIENCE_LETTERS, MAX_ENTRIES, MAX_TIERS, type PostForm, TIER_LETTERS, TOUR_LETTERS } from './form';
import { namelessPrice, wrongPrice } from './prices';
import { WEEKDAYS } from './recurrence';
import { HALF_TYPED, isHalfTyped } from './slots';
import { formAtStop, isHalf, stopName, stopsInOrder } from './tour/stops';

export type Step = 1 | 2 | 3;

/** The fields that a message can lead to. */
export const FIELDS = [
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
/**
 * Derived from FIELDS, so a name added to that list joins the type by itself.
 */
export type Field = (typeof FIELDS)[number];

/** Chosen, not typed. */
export const PICKED_FIELDS: readonly Field[] = ['date', 'stops'];

export interface Problem {
  errorText: string;
  /** Where it can be mended. */
  step?: Step;
  /**
   * Left out where the message names no single input, such as an age range made of two values.
   */
  field?: Field;
}

const NO_TITLE: Problem = {
  errorText: 'Event title is required — give your Yolv a name.',
  step: 1,
  field: 'title',
};
const NO_VENUE: Problem = {
  errorText: 'Venue / address is required so people know where to show up.',
  step: 1,
  field: 'address',
};

const NO_DATE: Problem = { errorText: 'Pick a date so people can plan ahead.', step: 1, field: 'date' };

/**
 * The last two entries go into the Problem unchanged, so a text without a field leads to its step
 * alone.
 */
type Text = [name: string, text: string, most: number, step: Step, field?: Field];

/**
 * The order matters, since sizeProblem reports the first text over its limit. Stops count only
 * while isTour is set, so stops left in the form after switching the tour off block nothing.
 */
const texts = (form: PostForm): Text[] => [
  ['title', form.title, MOST['events.title'], 1, 'title'],
  ['description', form.description, MOST['events.description'], 1, 'description'],
  ['address', form.address, MOST['events.venue_name'], 1, 'address'],
  ['city', form.city, MOST['events.city'], 1],
  ['secret headliner', form.secretAct, MOST['events.secret_act'], 1],
  ['contact number', form.contactPhone, MOST['events.contact_phone'], 1],
  ['contact email', form.contactEmail, MOST['events.contact_email'], 1],
  ['tour name', form.tourName, TOUR_LETTERS, 1],
  ...(form.isTour ? form.tourStops : []).flatMap((stop): Text[] => [
    ["stop's address", stop.venue, MOST['events.venue_name'], 1, 'stops'],
    ["stop's city", stop.city, MOST['events.city'], 1, 'stops'],
    ["stop's ticket link", stop.ticketUrl, MOST['events.ticket_url'], 1, 'stops'],
  ]),
  ['ticket link', form.ticketUrl, MOST['events.ticket_url'], 3],
  ...[form.clansText, form.surnamesText, form.careersText, form.villagesText].map(
    (names): Text => ['list of names', names, AUDIENCE_LETTERS, 3],
  ),
  ...form.extraTiers.map(({ name }): Text => ["ticket tier's name", name, TIER_LETTERS, 3]),
];
/**
 * The name completes "An event has at most … ", so it has to be a plural.
 */
const lists = (form: PostForm): [name: string, entries: unknown[], most: number, step: Step][] => [
  ['dates', form.customDates, MAX_ENTRIES, 1],
  ['stops', form.isTour ? form.tourStops : [], MAX_ENTRIES, 1],
  ['schedule slots', form.scheduleItems, MAX_ENTRIES, 2],
  ['categories', form.selectedCategories, MAX_ENTRIES, 2],
  ['ticket tiers', form.extraTiers, MAX_TIERS, 3],
];

/** What the backend would not store whole. */
function sizeProblem(form: PostForm): Problem | null {
  for (const [name, text, most, step, field] of texts(form)) {
    // A text that fits gives a falsy value. Otherwise the value ends the sentence, as in "The
    // description is 12 letters too long, at most 600."
    const excess = tooLong(text, most);
    if (excess) return { errorText: `The ${name} is ${excess}.`, step, field };
  }
  for (const [name, entries, most, step] of lists(form))
    if (entries.length > most) return { errorText: `An event has at most ${most} ${name}.`, step };
  return null;
}

/** The stops of a tour have dates of their own. */
export const isDateMissing = ({ isTour, pickedDate }: PostForm) => !isTour && !pickedDate;

/** What keeps the details from being complete. */
export function detailsProblem(form: PostForm): Problem | null {
  const { title, posterMode, description, address } = form;
  if (!title.trim()) return NO_TITLE;
  const size = sizeProblem(form);
  // An excess that belongs to a later step is passed over here, as the user can't mend it on this
  // one. postProblem reports it.
  if (size?.step === 1) return size;
  if (!posterMode && !description.trim())
    return {
      errorText: 'Describe the vibe — what makes this Yolv special?',
      step: 1,
      field: 'description',
    };
  if (isDateMissing(form)) return NO_DATE;
  // The poster carries the venue, so a poster needs only a title and a date by this point.
  if (posterMode) return null;
  // The stops of a tour have places of their own.
  const isPlaced = address.trim() || (form.isTour && stopsInOrder(form.tourStops).length > 1);
  return isPlaced ? null : NO_VENUE;
}

/** What was begun on the second step, and would be missing from the event. */
export function halfTypedProblem(form: PostForm): Problem | null {
  // Trimmed, so a name of spaces doesn't count as a league that was begun.
  const league = form.newLeague.trim();
  if (isHalfTyped(form)) return { errorText: HALF_TYPED };
  return league && !form.competitionId
    ? { errorText: `The league “${league}” is not there yet. Press Create beside its name, or clear it.` }
    : null;
}

/** Whether the details look complete. */
export const looksReady = ({ title, posterMode, address, isTour, tourStops }: PostForm) =>
  title.trim().length > 2 &&
  (posterMode || address.trim().length > 3 || (isTour && stopsInOrder(tourStops).length > 1));

/**
 * The clock times are passed on only if they were set. Otherwise the hours in the form would count
 * as chosen.
 */
const isToCome = (form: PostForm, now: Date) => {
  const end = likelyEnd({
    event_date: form.pickedDate,
    event_time: form.timeSet ? clock(form.pickedHour, form.pickedMinute) : null,
    end_date: form.endDate,
    end_time: form.endTimeSet ? clock(form.endHour, form.endMinute) : null,
  });
  // An event that ends exactly now is over. Without an end to compare, the answer is false, which
  // is why dateProblem looks for a missing date afterwards.
  return !!end && end > now;
};

export const MAX_DAYS = 366;

/** The first date may have moved since the others were picked. */
function seriesProblem(form: PostForm): Problem | null {
  const { isRecurring, recurrence_type, recurrence_days, recurrenceEndDate, customDates, pickedDate } = form;
  if (!isRecurring || !pickedDate) return null;
  const says = (errorText: string): Problem => ({ errorText, step: 1, field: 'date' });
  const weekday = weekdayOf(pickedDate);
  // With no weekdays chosen there is nothing to contradict. For example, 9 January 2027 is a
  // Saturday, so the days [5] give "It repeats on Fri, but begins on a Sat", while [5, 6] pass.
  if (recurrence_type === 'weekly' && recurrence_days.length && !recurrence_days.includes(weekday)) {
    const days = recurrence_days.map((day) => WEEKDAYS[day]).join(', ');
    return says(
      `It repeats on ${days}, but begins on a ${WEEKDAYS[weekday]}. Pick another date, or repeat it on that day too.`,
    );
  }
  // Only the first custom date is compared, which relies on the dates being in ascending order.
  // With an empty list the comparison is false, so no problem is reported.
  if (recurrence_type === 'custom')
    return customDates[0] < pickedDate
      ? says(
          `It takes place on ${shortDate(customDates[0])} already. Make that its first date, or remove it.`,
        )
      : null;
  // Days are written year first, so comparing them as text compares them in time. A series may end
  // on its first day.
  return recurrenceEndDate && recurrenceEndDate < pickedDate
    ? says('The series ends before it begins. Pick a later series end date, or none.')
    : null;
}

function dateProblem(form: PostForm, now: Date): Problem | null {
  const days = dayCount(form.pickedDate, form.endDate);
  if (days > MAX_DAYS)
    return { errorText: 'An event lasts a year at most. Pick an earlier end date.', step: 1, field: 'date' };
  const ending = morningEnd(form);
  // Only acts on the last day can come after a morning end. A time that minutesOf can't read
  // counts as minute 0, and so isn't reported as late.
  const late = form.scheduleItems.find(
    ({ day, time }) => day === days && (minutesOf(time) ?? 0) >= MORNING * 60,
  );
  if (ending && late)
    return { errorText: `“${late.title.trim()}” is after the end. ${ending}`, step: 1, field: 'date' };
  // The series is checked only once the event is known to be still to come and its end time has a
  // start.
  if (isToCome(form, now)) {
    const errorText = endAlone(form);
    return errorText ? { errorText, step: 1, field: 'date' } : seriesProblem(form);
  }
  // isToCome also fails without a date, so this has to come before the messages about a past day.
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

function tourProblem(form: PostForm, now: Date): Problem | null {
  const says = (errorText: string): Problem => ({ errorText, step: 1, field: 'stops' });
  const stops = stopsInOrder(form.tourStops);
  if (stops.length < 2) return says('A tour needs at least 2 stops — each with a venue and a date.');
  // Searches the stops in the order of the form, not by date, so that the number in the message
  // matches the position the user sees: index 2 is "Stop 3".
  const half = form.tourStops.findIndex(isHalf);
  if (half >= 0) return says(`Stop ${half + 1} still needs a venue and a date. Fill it in or remove it.`);
  const link = stops.map(({ ticketUrl }) => linkFault(ticketUrl)).find(Boolean);
  if (link) return says(link);
  // A stop with storedAs set may lie in the past. Otherwise a tour under way could no longer be
  // saved.
  const over = stops.find((stop) => !stop.storedAs && !isToCome(formAtStop(form, stop), now));
  return over ? says(`The stop ${stopName(over)} is over already. Pick a later date.`) : null;
}

/**
 * An ageMax of 0 means no upper limit, so 18 and 0 pass, as do two equal ages. 30 and 20 don't.
 */
export const ageFault = ({ ageMin, ageMax }: Pick<PostForm, 'ageMin' | 'ageMax'>) =>
  ageMax > 0 && ageMin > ageMax
    ? `Nobody is from ${ageMin} and up to ${ageMax} years old. Change one of the two ages.`
    : null;

/** Stored, 0 is no limit: the event would let in everybody. */
const capacityFault = ({ capacity }: Pick<PostForm, 'capacity'>) =>
  capacity && !Number(capacity)
    ? 'A capacity of 0 lets nobody in. For no limit, leave the capacity empty.'
    : null;

/** What keeps the event from being posted. */
export function postProblem(form: PostForm, userId: string | undefined, now: Date): Problem | null {
  const { title, posterMode, address, mediaItems, isTour } = form;
  if (!title.trim()) return NO_TITLE;
  if (!isTour && !posterMode && !address.trim()) return NO_VENUE;
  const size = sizeProblem(form);
  if (size) return size;
  // A tour is judged by its stops alone, so the form's own date and series are not checked for it.
  const when = isTour ? tourProblem(form, now) : dateProblem(form, now);
  if (when) return when;
  if (posterMode && !mediaItems.length)
    return { errorText: 'Upload your poster — in poster mode it carries all the details.', step: 2 };
  const age = ageFault(form);
  if (age) return { errorText: age, step: 3 };
  const link = linkFault(form.ticketUrl);
  if (link) return { errorText: link, step: 3, field: 'ticketUrl' };
  const price = wrongPrice(form);
  // Compared with undefined, not by truthiness, so that even an empty text returned by wrongPrice
  // would be reported.
  if (price !== undefined) return { errorText: noPrice(price), step: 3, field: 'price' };
  const nameless = namelessPrice(form);
  if (nameless) return { errorText: nameless, step: 3, field: 'price' };
  const capacity = capacityFault(form);
  if (capacity) return { errorText: capacity, step: 3, field: 'capacity' };
  // Comes last, so a guest first hears what is wrong with the form. It has no step, since no step
  // can mend it.
  return userId ? null : { errorText: 'Sign in required to post a Yolv.' };
}
