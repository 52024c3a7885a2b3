/*
 * Shows one event from the object it is given, without fetching anything itself. Details that are
 * missing leave no row behind, while the price row and the Share button are drawn in every case.
 * The back button hands control to `onClose`, and the host row opens that person's profile.
 */
import { StyleSheet, View } from 'react-native';
import { priceLabel } from '../../core/currency';
import { tell } from '../../core/notice';
import { buildShareText } from '../../core/shareText';
import { thumb } from '../../core/thumb';
import { eventStart } from '../../core/time';
import { copyText } from '../../device/clipboard';
import { share } from '../../device/share';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { ListRow } from '../../ui/ListRow';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { type DoorProps, openProfile } from '../doors';

/**
 * The format is fixed to en-ZA whatever language the phone uses, but day and hour follow the
 * phone's time zone. It needs a real date, so the caller skips the row when there is no start.
 */
const whenOf = (start: Date) =>
  `${start.toLocaleDateString('en-ZA', { weekday: 'long', day: 'numeric', month: 'long' })}, ${start.toLocaleTimeString('en-ZA', { hour: '2-digit', minute: '2-digit' })}`;

/** An event: picture, when, where, what it costs, and who hosts it. */
export default function EventSheet({ event, onClose }: DoorProps<'event'>) {
  const roles = useRoles();
  const start = eventStart(event);
  // Empty parts are dropped before joining, so a city without a venue gets no stray comma. With
  // neither, the result is '' and the whole row goes, including the address, which is only its
  // caption.
  const place = [event.venue_name, event.city].filter(Boolean).join(', ');
  // The first image wins even if a video comes before it: [video, image] gives the image's url.
  // The cover is used when no image is listed or its url is null.
  const picture = event.media?.find(({ type }) => type === 'image')?.url ?? event.cover_url;
  const host = event.profiles;
  const send = async () => {
    const message = buildShareText(event);
    // Only a null from `share` leads to the clipboard, and the toast waits until the copy has
    // succeeded. Any other answer ends here without a word.
    if ((await share({ message, title: event.title })) === null && (await copyText(message)))
      tell('Copied. Paste it wherever your people are.', 'success');
  };
  return (
    <Sheet kind="full" label={event.title} header={null} padded={false} onClose={onClose}>
      <View>
        <SmartImage source={thumb.feed(picture)} style={styles.hero} fallbackIcon="calendar" />
        <IconButton icon="arrow-left" label="Back" kind="scrim" onPress={onClose} style={styles.back} />
      </View>
      <View style={[styles.page, { backgroundColor: roles.background }]}>
        <Text variant="display">{event.title}</Text>
        <View>
          {start && <ListRow icon="calendar" title={whenOf(start)} />}
          {!!place && <ListRow icon="map-pin" title={place} caption={event.address ?? undefined} />}
          <ListRow icon="tag" title={priceLabel(event.price)} />
        </View>
        {host && (
          <PersonRow
            avatar={{ name: host.username, url: host.avatar_url, size: 44 }}
            title={`@${host.username}`}
            caption="Host"
            onPress={() => openProfile(event.author_id, host)}
          />
        )}
        {!!event.description && <Text>{event.description}</Text>}
        <Button kind="secondary" icon="share-2" label="Share" onPress={send} />
      </View>
    </Sheet>
  );
}

/**
 * The page is pulled up by 22, the same as its corner radius, so the rounded corners lie over the
 * picture; change these numbers together. The height limit takes over from the 4:3 shape above a
 * width of 640, since 640 × 3 / 4 = 480.
 */
const styles = StyleSheet.create({
  hero: { width: '100%', aspectRatio: 4 / 3, maxHeight: 480 },
  back: { position: 'absolute', top: GUTTER, left: GUTTER },
  page: {
    marginTop: -22,
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
    padding: GUTTER,
    paddingTop: SPACING.lg,
    gap: SPACING.md,
  },
});
