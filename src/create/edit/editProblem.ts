import { isPrice } from '../../core/money/amount';
import { MOST, tooLong } from '../../core/text/limits';
import type { Event } from '../../data/records';
import type { Field } from '../checks';
import { type EditForm, formOf } from './editForm';

const TEXTS = [
  ['title', 'events.title'],
  ['description', 'events.description'],
  ['address', 'events.address'],
  ['city', 'events.city'],
  ['ticketUrl', 'events.ticket_url'],
  ['contactPhone', 'events.contact_phone'],
  ['contactEmail', 'events.contact_email'],
] as const;
const PRICES = ['entryPrice', 'vipPrice', 'vvipPrice'] as const;

export interface EditProblem {
  field: Field;
  /** Left out where the field itself says what is wrong with it. */
  errorText?: string;
}

/** What keeps the changes from being saved. What stood there before is no fault of today. */
export function editProblem(event: Event, form: EditForm): EditProblem | null {
  if (!form.title.trim()) return { errorText: 'Event title is required', field: 'title' };
  const before = formOf(event);
  const isNew = (field: keyof EditForm) => form[field] !== before[field];
  for (const [field, column] of TEXTS)
    if (isNew(field) && tooLong(form[field], MOST[column])) return { field };
  return PRICES.some((field) => isNew(field) && !isPrice(form[field])) ? { field: 'price' } : null;
}
