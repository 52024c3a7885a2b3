import { isPrice } from '../../core/money/amount';
import { MOST, tooLong } from '../../core/text/limits';
import { linkFault } from '../../core/text/linkFault';
import { likelyEnd } from '../../core/time/time';
import type { Event } from '../../data/records';
import type { Field } from '../checks';
import { endAlone } from '../days';
import { TIER_LETTERS } from '../form';
import { namelessPrice } from '../prices';
import { changedColumns, type EditForm, formOf } from './editForm';

const TEXTS = [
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
  /** Left out where the field itself says what is wrong with it. */
  errorText?: string;
}

const pricesOf = ({ entryPrice, vipPrice, vvipPrice, extraTiers }: EditForm) => [
  entryPrice,
  vipPrice,
  vvipPrice,
  ...extraTiers.map(({ price }) => price),
];

/** "23:00" becomes "00:30" while people queue: by its day, all would be over, and the door shut. */
function endsAtOnce(event: Event, form: EditForm, now: Date) {
  const changes = changedColumns(event, form, null);
  const isOn = (one: Event) => (likelyEnd(one) ?? now) >= now;
  const isMoved = 'event_date' in changes || 'event_time' in changes;
  return isMoved && isOn(event) && !isOn({ ...event, ...changes });
}

/** What keeps the changes from being saved. What stood there before is no fault of today. */
export function editProblem(event: Event, form: EditForm, now: Date): EditProblem | null {
  if (!form.title.trim()) return { errorText: 'Event title is required', field: 'title' };
  const before = formOf(event);
  const isNew = (field: keyof EditForm) => form[field] !== before[field];
  for (const [field, column] of TEXTS)
    if (isNew(field) && tooLong(form[field], MOST[column])) return { field };
  if (endsAtOnce(event, form, now))
    return {
      errorText:
        'It would be over already. Pick a later time, or another day: after midnight it is the next one.',
      field: 'date',
    };
  const alone = (isNew('timeSet') || isNew('endTimeSet')) && endAlone(form);
  if (alone) return { field: 'date', errorText: alone };
  const link = isNew('ticketUrl') && linkFault(form.ticketUrl);
  if (link) return { field: 'ticketUrl', errorText: link };
  if (form.extraTiers.some(({ name }) => tooLong(name, TIER_LETTERS))) return { field: 'price' };
  const nameless = namelessPrice(form);
  if (nameless) return { field: 'price', errorText: nameless };
  // Stored, it is no limit: whoever means to let nobody else in would let in everybody.
  if (form.capacity && !Number(form.capacity))
    return {
      field: 'capacity',
      errorText: 'To take no more guests, enter how many are going. For no limit, leave the capacity empty.',
    };
  const known = pricesOf(before);
  return pricesOf(form).some((price) => !isPrice(price) && !known.includes(price))
    ? { field: 'price' }
    : null;
}
