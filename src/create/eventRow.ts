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

const nonBlankColumns = (columns: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(columns)
      .map(([column, text]) => [column, text.trim()])
      .filter(([, text]) => text),
  );

const secretActColumns = ({ secretAct, revealThreshold }: PostForm) =>
  secretAct.trim() && {
    secret_act: secretAct.trim(),
    secret_reveal_threshold: Number.parseInt(revealThreshold, 10) || 25,
  };

const mediaColumns = (media: MediaFile[]) =>
  media.length > 0 && { media, media_urls: media.map(({ url }) => url), cover_url: media[0].url };

function scheduleColumns({ scheduleItems, pickedDate, endDate }: PostForm) {
  const days = countDays(pickedDate, endDate);
  return (
    scheduleItems.length > 0 && {
      schedule: scheduleItems.map(({ id: _, ...slot }) => ({
        ...slot,
        ...(slot.day && { day: slotDayOf(slot, days) }),
      })),
    }
  );
}

interface EventRowContext {
  /** Created on this device, so that a retry doesn't create a second event. */
  id: string;
  authorId: string;
  media: MediaFile[];
  position: LocationFix | null;
}

/** Returns the event row without empty optional columns, which `insertOneEvent` resets. */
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
    ...(posterMode && { poster_mode: true }),
    ...nonBlankColumns({
      venue_name: form.address,
      city: form.city,
      ticket_url: normalizeUrl(form.ticketUrl),
      contact_phone: form.contactPhone,
      contact_email: form.contactEmail,
    }),
    ...(form.powerBackup && { power_backup: form.powerBackup }),
    ...(form.eventTags.length && { tags: form.eventTags }),
    ...secretActColumns(form),
    ...(pickedDate && { event_date: pickedDate }),
    ...(form.timeSet && { event_time: formatClock(form.pickedHour, form.pickedMinute) }),
    ...(pickedDate && endDate && endDate > pickedDate && { end_date: endDate }),
    ...(form.endTimeSet && form.endHour !== null && { end_time: formatClock(form.endHour, form.endMinute) }),
    ...mediaColumns(media),
    ...scheduleColumns(form),
    ...(ageMin > 0 && { age_restriction: ageMin }),
    ...(ageMax > 0 && { age_max: ageMax }),
    ...(audience && { audience: { ...audience } }),
    ...(form.competitionId && { competition_id: form.competitionId }),
    ...(category && { category }),
    ...(categories.length && { categories }),
    ...(capacity > 0 && { capacity }),
    ...recurrenceColumns(form),
    ...toPriceColumns(form, posterMode),
  } as Insert<'events'>;
}
