import { dateAt, localDay } from '../core/time/time';
import {
  EMPTY_FORM,
  type ExtraTier,
  type PickedItem,
  type PostForm,
  type ScheduleItem,
  type Slot,
  type TourStop,
} from './form';

const midnight = (day: string | null) => (day && dateAt(day)?.toISOString()) || null;

/** The form as it is kept on this device: everything that was typed or chosen. */
export const draftOf = (form: PostForm) => ({
  ...form,
  pickedDate: midnight(form.pickedDate),
  endDate: midnight(form.endDate),
});

/** Undefined for a value of another kind: the field then stays as it is. */
type Reader<T> = (value: unknown) => T | undefined;

const text: Reader<string> = (value) => (typeof value === 'string' ? value : undefined);
const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
const number: Reader<number> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;
const day: Reader<string> = (value) => {
  if (typeof value !== 'string') return undefined;
  const moment = /^\d{4}-\d\d-\d\d$/.test(value) ? dateAt(value) : new Date(value);
  return moment && !Number.isNaN(moment.getTime()) ? localDay(moment) : undefined;
};
const list =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((entry) => entry !== undefined) : undefined;
const record =
  <T extends object>(make: (value: Record<string, unknown>) => T | undefined): Reader<T> =>
  (value) =>
    value && typeof value === 'object' ? make(value as Record<string, unknown>) : undefined;
const oneOf =
  <T extends string>(...allowed: T[]): Reader<T> =>
  (value) =>
    allowed.find((one) => one === value);

const word = (value: unknown) => text(value) ?? '';
const slot = (value: Record<string, unknown>): Slot => ({
  time: word(value.time),
  title: word(value.title),
  performer: word(value.performer),
  notes: word(value.notes),
  day: number(value.day),
});

const READERS: { [K in keyof PostForm]: Reader<PostForm[K]> } = {
  title: text,
  posterMode: flag,
  description: text,
  address: text,
  city: text,
  lat: number,
  lon: number,
  locatedFor: text,
  powerBackup: text,
  eventTags: list(text),
  secretAct: text,
  revealThreshold: text,
  contactPhone: text,
  contactEmail: text,
  pickedDate: day,
  pickedHour: number,
  pickedMinute: number,
  timeSet: flag,
  endDate: day,
  endHour: number,
  endMinute: number,
  endTimeSet: flag,
  isTour: flag,
  tourId: text,
  tourName: text,
  tourStops: list(
    record<TourStop>((stop) => {
      const id = text(stop.id);
      return id
        ? {
            id,
            venue: word(stop.venue),
            city: word(stop.city),
            date: day(stop.date) ?? null,
            hour: number(stop.hour) ?? 20,
            minute: number(stop.minute) ?? 0,
            timeSet: stop.timeSet === true,
            ticketUrl: word(stop.ticketUrl),
            storedAs: number(stop.storedAs),
          }
        : undefined;
    }),
  ),
  isRecurring: flag,
  recurrence_type: oneOf('weekly', 'monthly', 'annually', 'custom'),
  recurrence_interval: number,
  recurrence_days: list(number),
  recurrenceEndDate: day,
  customDates: list(day),
  mediaItems: list(
    record<PickedItem>((item) => {
      const uri = text(item.uri);
      return uri
        ? {
            uri,
            type: item.type === 'video' ? 'video' : 'image',
            name: word(item.name),
            mimeType: text(item.mimeType),
            url: text(item.url),
          }
        : undefined;
    }),
  ),
  scheduleItems: list(record<ScheduleItem>((item) => ({ ...slot(item), id: word(item.id) }))),
  slotFormOpen: flag,
  newSlot: record(slot),
  competitionId: text,
  newLeague: text,
  selectedCategories: list(text),
  eventType: text,
  ticketUrl: text,
  ageMin: number,
  ageMax: number,
  genders: list(text),
  community_tags: list(text),
  languages: list(text),
  clansText: text,
  surnamesText: text,
  careersText: text,
  villagesText: text,
  radius_km: number,
  matchAll: flag,
  entryPrice: text,
  vipPrice: text,
  vvipPrice: text,
  capacity: text,
  extraTiers: list(record<ExtraTier>((tier) => ({ name: word(tier.name), price: word(tier.price) }))),
};

/** What a stored draft brings back; null when it says nothing but the defaults. */
export function restoreDraft(draft: Record<string, unknown>): Partial<PostForm> | null {
  const changes = Object.fromEntries(
    Object.entries(READERS)
      .map(([field, read]) => [field, (read as Reader<unknown>)(draft[field])])
      .filter(([, value]) => value !== undefined),
  ) as Partial<PostForm>;
  const isNew = (field: keyof PostForm) =>
    JSON.stringify(changes[field]) !== JSON.stringify(EMPTY_FORM[field]);
  return (Object.keys(changes) as (keyof PostForm)[]).some(isNew) ? changes : null;
}
