import { ScrollView, StyleSheet, View } from 'react-native';
import { pluralize } from '../core/text/numbers';
import { describeAudience, hasAudienceTargeting } from '../data/events/audience';
import { useCurrency } from '../device/useCurrency';
import { SEE_POSTER, venueAndCityOf } from '../eventkit/eventText';
import { SPACING, useColors } from '../theme';
import { GlassView } from '../ui/glass/GlassView';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { categoryLabel } from './categoryChoice';
import { contentRatingText } from './contentRatingText';
import { ageRangeText, buildAudiencePreview } from './eventAudience';
import { dateTimeRangeText } from './eventTimes';
import { namedPricesOf } from './formPrices';
import { MediaThumb } from './MediaThumb';
import type { PostForm } from './postForm';
import { recurrenceWithDates } from './recurrence';
import { completeStopsByDate, toStopForm, tourStopsText } from './tour/tourStops';

const MAX_LISTED_CATEGORIES = 5;
const MAX_LISTED_MEDIA = 10;

/** Returns the location and date of the event, or of each stop of a tour. */
function locationsAndDates(form: PostForm) {
  const { isTour, tourStops, posterMode } = form;
  const stopForms = isTour ? completeStopsByDate(tourStops).map((stop) => toStopForm(form, stop)) : [form];
  return stopForms.flatMap((stopForm) => {
    const { address, city } = stopForm;
    const location = venueAndCityOf({
      address: address.trim() || (posterMode ? SEE_POSTER.address : ''),
      city,
    });
    return [
      `📍 ${location}`,
      // Point out a missing start time, which hosts often forget. Posters may contain it.
      stopForm.pickedDate &&
        `📅 ${dateTimeRangeText(stopForm)}${stopForm.timeSet || posterMode ? '' : ' · no start time yet'}`,
      stopForm.isRecurring && `🔁 ${recurrenceWithDates(stopForm)}`,
    ];
  });
}

/** Summary of the event before it is posted. */
export function EventSummary({ form }: { form: PostForm }) {
  const colors = useColors();
  const { format } = useCurrency();
  const { selectedCategories: categories, mediaItems, scheduleItems, ageMin, ageMax } = form;
  // Omit the age limits if the age line already shows them.
  const audience = { ...buildAudiencePreview(form), ...(ageMin > 0 && { age_min: 0, age_max: 0 }) };
  const isFree = (price: string) => Number(price) === 0;
  const priceList = namedPricesOf(form);
  const prices = priceList.every(({ price }) => isFree(price))
    ? []
    : priceList.map(({ label, price }) =>
        isFree(price) ? `${label}: FREE` : `${label}: ${format(price).replaceAll(' ', '\u00a0')}`,
      );
  const lines = [
    `📛 ${form.title}`,
    form.isTour && `🗺️ ${form.tourName.trim() || form.title.trim()}: ${tourStopsText(form.tourStops)}`,
    ...locationsAndDates(form),
    `🎟️ ${prices.join('  ') || (priceList.length || !form.posterMode ? 'FREE entry' : SEE_POSTER.price)}`,
    !!form.capacity && `👥 ${pluralize(Number(form.capacity), 'guest')} at most`,
    ageMin > 0 && `🔞 Ages ${ageRangeText(ageMin, ageMax)}`,
    contentRatingText(form),
    hasAudienceTargeting(audience) && `🎯 ${describeAudience(audience)}`,
  ];
  const hiddenCount = categories.length - MAX_LISTED_CATEGORIES;
  return (
    <GlassView style={styles.card}>
      <Text variant="heading">Event Summary</Text>
      {lines.map((line, index) => !!line && <Text key={index}>{line}</Text>)}
      {categories.length > 0 && (
        <View style={styles.row}>
          <Icon material name="tag-multiple" size={16} color="muted" />
          <Text style={styles.text}>
            {categories.slice(0, MAX_LISTED_CATEGORIES).map(categoryLabel).join(', ')}
            {hiddenCount > 0 && ` +${hiddenCount} more`}
          </Text>
        </View>
      )}
      {mediaItems.length > 0 && (
        <>
          <Text>🖼️ {pluralize(mediaItems.length, 'media item')}</Text>
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.thumbs}>
            {mediaItems.slice(0, MAX_LISTED_MEDIA).map((item) => (
              <MediaThumb key={item.uri} item={item} size={56} />
            ))}
            {mediaItems.length > MAX_LISTED_MEDIA && (
              <View style={[styles.more, { backgroundColor: colors.fillStrong }]}>
                <Text variant="row">+{mediaItems.length - MAX_LISTED_MEDIA}</Text>
              </View>
            )}
          </ScrollView>
        </>
      )}
      {scheduleItems.length > 0 && (
        <Text>
          🗓️ {pluralize(scheduleItems.length, 'schedule slot')} —{' '}
          {scheduleItems.map(({ time }) => time).join(', ')}
        </Text>
      )}
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1 },
  thumbs: { gap: SPACING.sm },
  more: { width: 56, height: 56, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
});
