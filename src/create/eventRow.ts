import { normalizeUrl } from '../core/text/normalizeUrl';
import { formatClock } from '../core/time/time';
import { rateContent } from '../data/events/contentRating';
import { GROUP_FILTER_KEYS } from '../data/events/feeds/categoryFilters';
import { ALL_CATEGORIES_MAP } from '../data/events/feeds/categoryVocabulary';
import type { Insert, MediaFile } from '../data/records';
import type { LocationFix } from '../device/place/locationService';
import { SEE_POSTER } from '../eventkit/eventText';
import { toEventAudience } from './eventAudience';
import { countDays, slotDayOf } from './eventTimes';
import { toPriceColumns } from './formPrices';
import type { PostForm } from './postForm';
import { recurrenceColumns } from './recurrence';

/**
 * Returns the category for the feed filter: the first selected one, or else the format. League matches
 * default to sport, the only category with teams, results and a table.
 */
export function mainCategory({ selectedCategories, eventType, competitionId }: PostForm) {
  const key = selectedCategories[0] ?? (competitionId ? 'sport' : eventType.toLowerCase());
  const group = ALL_CATEGORIES_MAP[key]?.group;
  return (group && GROUP_FILTER_KEYS[group]) || key;
}

/**
 * Returns the selected categories. Without any, uses the format if it is also a category, so that the filter
 * "Party" finds it.
 */
function eventCategoriesOf({ selectedCategories, eventType, competitionId }: PostForm) {
  const format = eventType.toLowerCase();
  return selectedCategories.length || competitionId || !ALL_CATEGORIES_MAP[format]
    ? selectedCategories
    : [format];
}

const textOrNull = (text: string) => text.trim() || null;

const secretActColumns = ({ secretAct, revealThreshold }: PostForm) => ({
  secret_act: textOrNull(secretAct),
  secret_reveal_threshold: secretAct.trim() ? Number.parseInt(revealThreshold, 10) || 25 : null,
});

const mediaColumns = (media: MediaFile[]) => ({
  media: media.length ? media : null,
  media_urls: media.length ? media.map(({ url }) => url) : null,
  cover_url: media[0]?.url ?? null,
});

function scheduleOf({ scheduleItems, pickedDate, endDate }: PostForm) {
  const days = countDays(pickedDate, endDate);
  if (!scheduleItems.length) return null;
  return scheduleItems.map(({ id: _, ...slot }) => ({
    ...slot,
    ...(slot.day && { day: slotDayOf(slot, days) }),
  }));
}

interface EventRowContext {
  /** Created on this device, so that a retry doesn't create a second event. */
  id: string;
  authorId: string;
  media: MediaFile[];
  position: LocationFix | null;
}

/**
 * Returns the event row with every column of the form: empty ones are null, so that posting again after a
 * lost response also clears fields that were emptied meanwhile.
 */
export function toEventRow(
  form: PostForm,
  { id, authorId, media, position }: EventRowContext,
): Insert<'events'> {
  const { posterMode, pickedDate, endDate, ageMin, ageMax } = form;
  const rating = rateContent(`${form.title} ${form.description}`, { declaredAgeRestriction: ageMin });
  const audience = toEventAudience(form);
  const category = mainCategory(form);
  const categories = eventCategoriesOf(form);
  const capacity = Number.parseInt(form.capacity, 10);
  return {
    id,
    author_id: authorId,
    title: form.title.trim(),
    description: form.description.trim() || (posterMode ? SEE_POSTER.description : ''),
    address: form.address.trim() || (posterMode ? SEE_POSTER.address : ''),
    lat: position?.lat ?? null,
    lon: position?.lon ?? null,
    status: 'published',
    min_age: rating.minAge,
    ...(rating.escalate && { auto_flagged: true }),
    poster_mode: posterMode,
    venue_name: textOrNull(form.address),
    city: textOrNull(form.city),
    ticket_url: textOrNull(normalizeUrl(form.ticketUrl)),
    contact_phone: textOrNull(form.contactPhone),
    contact_email: textOrNull(form.contactEmail),
    power_backup: form.powerBackup || null,
    tags: form.eventTags.length ? form.eventTags : null,
    ...secretActColumns(form),
    event_date: pickedDate || null,
    event_time: form.timeSet ? formatClock(form.pickedHour, form.pickedMinute) : null,
    end_date: pickedDate && endDate && endDate > pickedDate ? endDate : null,
    end_time: form.endTimeSet && form.endHour !== null ? formatClock(form.endHour, form.endMinute) : null,
    ...mediaColumns(media),
    schedule: scheduleOf(form),
    age_restriction: ageMin || null,
    age_max: ageMax || null,
    audience: audience ? { ...audience } : null,
    competition_id: form.competitionId || null,
    category: category || null,
    categories,
    capacity: capacity > 0 ? capacity : null,
    ...recurrenceColumns(form),
    price_min: null,
    price_max: null,
    ...toPriceColumns(form, posterMode),
  } as Insert<'events'>;
}
