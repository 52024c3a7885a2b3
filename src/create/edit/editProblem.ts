import { MOST, tooLong } from '../../core/text/limits';
import type { Event } from '../../data/records';
import { plainAmount } from '../prices';
import { type EditForm, formOf } from './editForm';

const TEXTS = [
  ['title', 'title', 'events.title'],
  ['description', 'description', 'events.description'],
  ['venue', 'address', 'events.address'],
  ['ticket link', 'ticketUrl', 'events.ticket_url'],
  ['contact number', 'contactPhone', 'events.contact_phone'],
  ['contact email', 'contactEmail', 'events.contact_email'],
] as const;
const PRICES = ['entryPrice', 'vipPrice', 'vvipPrice'] as const;

const isAmount = (typed: string) => !typed.trim() || /^\d+(\.\d*)?$/.test(plainAmount(typed));

/** What keeps the changes from being saved. What stood there before is no fault of today. */
export function editProblem(event: Event, form: EditForm): string | null {
  if (!form.title.trim()) return 'Event title is required';
  const before = formOf(event);
  for (const [name, field, column] of TEXTS) {
    const excess = form[field] !== before[field] && tooLong(form[field], MOST[column]);
    if (excess) return `The ${name} is ${excess}.`;
  }
  const isWrong = PRICES.some((field) => form[field] !== before[field] && !isAmount(form[field]));
  return isWrong ? 'A price is an amount in rand, like 150' : null;
}
