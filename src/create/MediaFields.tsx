/*
 * Lets the host pick photos and videos for an event, shows them as a strip of removable thumbnails
 * and keeps the list within MAX_MEDIA_FILES. The list lives in the shared post form, so this
 * component holds no copy: adding and removing both pass a new mediaItems array to set. Picker
 * problems go to fail instead and leave the list as it was. Poster mode changes only the wording
 * here, not how files are added.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { pickMedia } from '../device/files/pickMedia';
import { RADIUS, SPACING, useColors } from '../theme';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { MediaThumb } from './MediaThumb';
import { MAX_MEDIA_FILES } from './postForm';
import type { PostEventForm } from './usePostEvent';

export function MediaFields({ post }: { post: PostEventForm }) {
  const colors = useColors();
  const { form, set, fail } = post;
  const { mediaItems, posterMode } = form;
  const count = mediaItems.length;
  const left = MAX_MEDIA_FILES - count;
  // At or below zero, so a list already longer than the limit also counts as full.
  const isFull = left <= 0;

  // Checks the limit, opens the picker, then appends what came back. Each failing step returns
  // early through fail, before set is reached.
  const pickFiles = async () => {
    if (isFull) return fail({ errorText: 'Maximum 30 media items allowed.' });
    // The picker is told only the remaining room: with 4 items in the list, max is MAX_MEDIA_FILES
    // minus 4.
    const pickedMedia = await pickMedia({ kinds: ['images', 'videos'], max: left });
    // A missing result is treated as refused access. An empty array is truthy, so it passes this
    // check and ends quietly at the length test below.
    if (!pickedMedia) return fail({ errorText: 'Photo library access is required to upload media.' });
    // Files without a name get one from the time and their place in the batch, since the index
    // keeps two files named in the same millisecond apart. The name is also read out in the label
    // of the remove button.
    const items = pickedMedia.map(({ uri, type, name, mimeType }, index) => ({
      uri,
      type,
      mimeType,
      name: name ?? `media_${Date.now()}_${index}`,
    }));
    // Existing items come first, so if the total exceeds the limit the slice drops the newest
    // ones.
    if (items.length) set({ mediaItems: [...mediaItems, ...items].slice(0, MAX_MEDIA_FILES) });
  };

  // In poster mode the label shows an asterisk until the first file is added, then a tick.
  // Removing goes by position in the list, and the add button shrinks once there is something to
  // show above it.
  return (
    <FieldGroup
      label={
        posterMode
          ? `Poster ${count ? '✓' : '*'} (${count}/${MAX_MEDIA_FILES})`
          : `Media (${count}/${MAX_MEDIA_FILES})`
      }
      end={<Text variant="small">Photos & Videos</Text>}
    >
      {posterMode && !count && (
        <Text variant="cardBody" color="muted">
          Upload your flyer/poster here — it carries all the details and shows full-size on your event card.
        </Text>
      )}
      {count > 0 && (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          style={styles.strip}
          contentContainerStyle={styles.thumbs}
        >
          {mediaItems.map((item, itemIndex) => (
            <View key={item.uri}>
              <MediaThumb item={item} size={96} />
              <IconButton
                icon="x"
                kind="solid"
                size={24}
                iconSize={14}
                color={colors.dangerSolid}
                label={`Remove ${item.name}`}
                onPress={() => set({ mediaItems: mediaItems.filter((_, index) => index !== itemIndex) })}
                style={styles.remove}
              />
            </View>
          ))}
        </ScrollView>
      )}
      <PressableScale
        accessibilityState={{ disabled: isFull }}
        disabled={isFull}
        scaleTo={0.98}
        onPress={() => void pickFiles()}
        style={[
          styles.add,
          !count && styles.first,
          {
            borderColor: isFull ? colors.line : colors.tintLine,
            backgroundColor: isFull ? colors.fill : colors.tint,
          },
        ]}
      >
        <Icon name="image" size={count ? 18 : 24} color={isFull ? 'muted' : 'primaryInk'} />
        <Text variant="row" color={isFull ? 'muted' : 'primaryInk'}>
          {count ? `Add more (${left} left)` : `Add Photos & Videos (up to ${MAX_MEDIA_FILES})`}
        </Text>
      </PressableScale>
    </FieldGroup>
  );
}

/**
 * The strip's negative margin cancels the page padding so that thumbnails scroll to the sheet's
 * edges, and the inner padding lines the first one up with the other fields again. The top padding
 * of 6 matches the remove button's offset of -6, which would otherwise be clipped by the scroll
 * view.
 */
const styles = StyleSheet.create({
  strip: { marginHorizontal: -SPACING.lg },
  thumbs: { paddingHorizontal: SPACING.lg, gap: SPACING.sm, paddingTop: 6 },
  remove: { position: 'absolute', top: -6, right: -4 },
  add: {
    minHeight: 50,
    borderRadius: RADIUS.input,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
  },
  first: { minHeight: 112, flexDirection: 'column' },
});
