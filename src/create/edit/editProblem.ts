import { isValidPrice } from '../../core/money/amount';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { linkProblem } from '../../core/text/linkProblem';
import { likelyEnd } from '../../core/time/time';
import type { Event } from '../../data/records';
import { missingStartProblem } from '../eventTimes';
import { unnamedPriceProblem } from '../formPrices';
import { MAX_TIER_NAME_LENGTH } from '../postForm';
import type { Field } from '../postProblems';
import { changedColumns, type EditForm, toEditForm } from './editForm';

const TEXT_COLUMNS = [
  ['title', 'events.title'],
  ['description', 'events.description'],
  ['address', 'events.venue_name'],
  ['city', 'events.city'],
  ['ticketUrl', 'events.ticket_url'],
  ['contactPhone', 'events.contact_phone'],
  ['contactEmail', 'events.contact_email'],
] as const;

export interface EditProblem {
  field: Field;
  /** Omitted if the field shows its own message. */
  errorText?: string;
}

const allPrices = ({ entryPrice, vipPrice, vvipPrice, extraTiers }: EditForm) => [
  entryPrice,
  vipPrice,
  vvipPrice,
  ...extraTiers.map(({ price }) => price),
];

/**
 * Returns whether the edit would end the event at once: after a change from "23:00" to "00:30" on the same
 * date, check-in would close while people queue.
 */
function wouldEndNow(event: Event, form: EditForm, now: Date) {
  const changes = changedColumns(event, form, null);
  const isRunningOrUpcoming = (eventVersion: Event) => (likelyEnd(eventVersion) ?? now) >= now;
  const isRescheduled = 'event_date' in changes || 'event_time' in changes;
  return isRescheduled && isRunningOrUpcoming(event) && !isRunningOrUpcoming({ ...event, ...changes });
}

/** Returns the first problem that prevents saving. Problems that existed before the edit are ignored. */
export function findEditProblem(event: Event, form: EditForm, now: Date): EditProblem | null {
  if (!form.title.trim()) return { errorText: 'Event title is required', field: 'title' };
  const before = toEditForm(event);
  const isNew = (field: keyof EditForm) => form[field] !== before[field];
  for (const [field, column] of TEXT_COLUMNS)
    if (isNew(field) && excessLengthText(form[field], MAX_LENGTHS[column])) return { field };
  if (wouldEndNow(event, form, now))
    return {
      errorText:
        'It would be over already. Pick a later time, or another day: after midnight it is the next one.',
      field: 'date',
    };
  const missingStart = (isNew('timeSet') || isNew('endTimeSet')) && missingStartProblem(form);
  if (missingStart) return { field: 'date', errorText: missingStart };
  const link = isNew('ticketUrl') && linkProblem(form.ticketUrl);
  if (link) return { field: 'ticketUrl', errorText: link };
  if (form.extraTiers.some(({ name }) => excessLengthText(name, MAX_TIER_NAME_LENGTH)))
    return { field: 'price' };
  const priceProblem = unnamedPriceProblem(form);
  if (priceProblem) return { field: 'price', errorText: priceProblem };
  // The database reads capacity 0 as "unlimited".
  if (form.capacity && !Number(form.capacity))
    return {
      field: 'capacity',
      errorText: 'To take no more guests, enter how many are going. For no limit, leave the capacity empty.',
    };
  const previousPrices = allPrices(before);
  return allPrices(form).some((price) => !isValidPrice(price) && !previousPrices.includes(price))
    ? { field: 'price' }
    : null;
}
