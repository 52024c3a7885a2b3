import { instantAt, localDay } from '../core/time/time';
import {
  EMPTY_FORM,
  type ExtraTier,
  type FormMediaItem,
  type PostForm,
  type ScheduleItem,
  type SlotValues,
  type TourStopForm,
} from './postForm';

const toMidnightIso = (day: string | null) => (day && instantAt(day)?.toISOString()) || null;

/** Returns the form as saved on this device, with everything the user entered. */
export const toPostDraft = (form: PostForm) => ({
  ...form,
  pickedDate: toMidnightIso(form.pickedDate),
  endDate: toMidnightIso(form.endDate),
});

/** Returns undefined for values of the wrong type; the field then keeps its default. */
type DraftFieldReader<T> = (value: unknown) => T | undefined;

const text: DraftFieldReader<string> = (value) => (typeof value === 'string' ? value : undefined);
const readBoolean: DraftFieldReader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
const number: DraftFieldReader<number> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;
const day: DraftFieldReader<string> = (value) => {
  if (typeof value !== 'string') return undefined;
  const moment = /^\d{4}-\d\d-\d\d$/.test(value) ? instantAt(value) : new Date(value);
  return moment && !Number.isNaN(moment.getTime()) ? localDay(moment) : undefined;
};
const list =
  <T>(read: DraftFieldReader<T>): DraftFieldReader<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((entry) => entry !== undefined) : undefined;
const readObject =
  <T extends object>(parse: (value: Record<string, unknown>) => T | undefined): DraftFieldReader<T> =>
  (value) =>
    value && typeof value === 'object' ? parse(value as Record<string, unknown>) : undefined;
const readOneOf =
  <T extends string>(...allowed: T[]): DraftFieldReader<T> =>
  (value) =>
    allowed.find((allowedValue) => allowedValue === value);

const readString = (value: unknown) => text(value) ?? '';
const slot = (value: Record<string, unknown>): SlotValues => ({
  time: readString(value.time),
  title: readString(value.title),
  performer: readString(value.performer),
  notes: readString(value.notes),
  day: number(value.day),
});

const FIELD_READERS: { [K in keyof PostForm]: DraftFieldReader<PostForm[K]> } = {
  title: text,
  posterMode: readBoolean,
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
  timeSet: readBoolean,
  endDate: day,
  endHour: number,
  endMinute: number,
  endTimeSet: readBoolean,
  isTour: readBoolean,
  tourId: text,
  tourName: text,
  tourStops: list(
    readObject<TourStopForm>((stop) => {
      const id = text(stop.id);
      return id
        ? {
            id,
            venue: readString(stop.venue),
            city: readString(stop.city),
            date: day(stop.date) ?? null,
            hour: number(stop.hour) ?? 20,
            minute: number(stop.minute) ?? 0,
            timeSet: stop.timeSet === true,
            ticketUrl: readString(stop.ticketUrl),
            storedAs: number(stop.storedAs),
          }
        : undefined;
    }),
  ),
  isRecurring: readBoolean,
  recurrence_type: readOneOf('weekly', 'monthly', 'annually', 'custom'),
  recurrence_interval: number,
  recurrence_days: list(number),
  recurrenceEndDate: day,
  customDates: list(day),
  mediaItems: list(
    readObject<FormMediaItem>((item) => {
      const uri = text(item.uri);
      return uri
        ? {
            uri,
            type: item.type === 'video' ? 'video' : 'image',
            name: readString(item.name),
            mimeType: text(item.mimeType),
            url: text(item.url),
          }
        : undefined;
    }),
  ),
  scheduleItems: list(readObject<ScheduleItem>((item) => ({ ...slot(item), id: readString(item.id) }))),
  slotFormOpen: readBoolean,
  newSlot: readObject(slot),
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
  matchAll: readBoolean,
  entryPrice: text,
  vipPrice: text,
  vvipPrice: text,
  capacity: text,
  extraTiers: list(
    readObject<ExtraTier>((tier) => ({ name: readString(tier.name), price: readString(tier.price) })),
  ),
};

/** Returns the fields of a saved draft, or null if it contains only defaults. */
export function restoreDraft(draft: Record<string, unknown>): Partial<PostForm> | null {
  const changes = Object.fromEntries(
    Object.entries(FIELD_READERS)
      .map(([field, read]) => [field, (read as DraftFieldReader<unknown>)(draft[field])])
      .filter(([, value]) => value !== undefined),
  ) as Partial<PostForm>;
  const isNew = (field: keyof PostForm) =>
    JSON.stringify(changes[field]) !== JSON.stringify(EMPTY_FORM[field]);
  return (Object.keys(changes) as (keyof PostForm)[]).some(isNew) ? changes : null;
}
