import { ScrollView, StyleSheet, View } from 'react-native';
import { counted } from '../core/text/grouped';
import { describeAudience, hasAudienceTargeting } from '../data/events/audience';
import { useCurrency } from '../device/useCurrency';
import { placeAndCity, SEE_POSTER } from '../eventkit/eventText';
import { SPACING, useRoles } from '../theme';
import { GlassView } from '../ui/glass/GlassView';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { ageSpan, buildAudiencePreview } from './audience';
import { categoryLabel } from './categoryChoice';
import { whenText } from './days';
import type { PostForm } from './form';
import { MediaThumb } from './MediaThumb';
import { namedPrices } from './prices';
import { ratingText } from './ratingText';
import { repetition } from './recurrence';
import { formAtStop, stopCount, stopsInOrder } from './tour/stops';

const FEW_CATEGORIES = 5;
const FEW_MEDIA = 10;

/** Where and when, as it is stored: a tour has a place and a day for each of its stops. */
function placesAndDays(form: PostForm) {
  const { isTour, tourStops, posterMode } = form;
  const places = isTour ? stopsInOrder(tourStops).map((stop) => formAtStop(form, stop)) : [form];
  return places.flatMap((one) => {
    const { address, city } = one;
    const place = placeAndCity({ address: address.trim() || (posterMode ? SEE_POSTER.address : ''), city });
    return [
      `📍 ${place}`,
      // Forgotten more often than left out; a poster names it.
      one.pickedDate && `📅 ${whenText(one)}${one.timeSet || posterMode ? '' : ' · no start time yet'}`,
      one.isRecurring && `🔁 ${repetition(one)}`,
    ];
  });
}

/** The event as it is about to be announced. */
export function EventSummary({ form }: { form: PostForm }) {
  const roles = useRoles();
  const { format } = useCurrency();
  const { selectedCategories: categories, mediaItems, scheduleItems, ageMin, ageMax } = form;
  // The line of ages says those already.
  const audience = { ...buildAudiencePreview(form), ...(ageMin > 0 && { age_min: 0, age_max: 0 }) };
  const isFree = (price: string) => Number(price) === 0;
  const named = namedPrices(form);
  const prices = named.every(({ price }) => isFree(price))
    ? []
    : named.map(({ label, price }) =>
        isFree(price) ? `${label}: FREE` : `${label}: ${format(price).replaceAll(' ', '\u00a0')}`,
      );
  const lines = [
    `📛 ${form.title}`,
    form.isTour && `🗺️ ${form.tourName.trim() || form.title.trim()}: ${stopCount(form.tourStops)}`,
    ...placesAndDays(form),
    `🎟️ ${prices.join('  ') || (named.length || !form.posterMode ? 'FREE entry' : SEE_POSTER.price)}`,
    !!form.capacity && `👥 ${counted(Number(form.capacity), 'guest')} at most`,
    ageMin > 0 && `🔞 Ages ${ageSpan(ageMin, ageMax)}`,
    ratingText(form),
    hasAudienceTargeting(audience) && `🎯 ${describeAudience(audience)}`,
  ];
  const rest = categories.length - FEW_CATEGORIES;
  return (
    <GlassView style={styles.card}>
      <Text variant="heading">Event Summary</Text>
      {lines.map((line, at) => !!line && <Text key={at}>{line}</Text>)}
      {categories.length > 0 && (
        <View style={styles.row}>
          <Icon material name="tag-multiple" size={16} color="muted" />
          <Text style={styles.text}>
            {categories.slice(0, FEW_CATEGORIES).map(categoryLabel).join(', ')}
            {rest > 0 && ` +${rest} more`}
          </Text>
        </View>
      )}
      {mediaItems.length > 0 && (
        <>
          <Text>🖼️ {counted(mediaItems.length, 'media item')}</Text>
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.thumbs}>
            {mediaItems.slice(0, FEW_MEDIA).map((item) => (
              <MediaThumb key={item.uri} item={item} size={56} />
            ))}
            {mediaItems.length > FEW_MEDIA && (
              <View style={[styles.more, { backgroundColor: roles.fillStrong }]}>
                <Text variant="row">+{mediaItems.length - FEW_MEDIA}</Text>
              </View>
            )}
          </ScrollView>
        </>
      )}
      {scheduleItems.length > 0 && (
        <Text>
          🗓️ {counted(scheduleItems.length, 'schedule slot')} —{' '}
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
