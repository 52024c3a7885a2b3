/*
 * Shows a person's pictures and videos in one rail, with the first few visible until the user
 * unfolds the rest. Two pieces of state drive it: whether the rail is unfolded, and the URL of the
 * playing video. Since just one URL is held, starting a video stops the one that played before.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { isVideoUrl } from '../../eventkit/eventMedia';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';

const INITIAL_PICTURES = 3;

export function PersonGallery({ pictures }: { pictures: readonly string[] }) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  // Null while nothing plays. The URL also serves as the React key of its tile, so the list is
  // expected to hold each URL once.
  const [playing, setPlaying] = useState<string | null>(null);
  // Must stay below the hooks, which React needs in the same order on each render. An empty list
  // drops the heading too.
  if (!pictures.length) return null;
  // Zero or negative if everything fits, which leaves out the last tile: 5 pictures give 2 and the
  // label "See More (2 more)", while 3 give 0. It doesn't depend on isOpen, so the tile stays to
  // fold the rail again.
  const more = pictures.length - INITIAL_PICTURES;
  return (
    <View style={styles.group}>
      <Text variant="over">GALLERY</Text>
      <Rail label="Pictures" bleed={SPACING.lg}>
        {(isOpen ? pictures : pictures.slice(0, INITIAL_PICTURES)).map((picture, index) =>
          isVideoUrl(picture) ? (
            <PressableScale
              key={picture}
              accessibilityLabel={`${playing === picture ? 'Stop' : 'Play'} video ${index + 1}`}
              onPress={() => setPlaying(playing === picture ? null : picture)}
              style={[styles.picture, styles.video, { backgroundColor: colors.fill }]}
            >
              <VideoPreview url={picture} isPlaying={playing === picture} />
            </PressableScale>
          ) : (
            <SmartImage
              key={picture}
              source={thumb.thumbnail(picture)}
              accessibilityLabel={`Picture ${index + 1}`}
              style={styles.picture}
            />
          ),
        )}
        {more > 0 && (
          <PressableScale
            accessibilityLabel={isOpen ? 'See Less' : `See More (${more} more)`}
            onPress={() => setOpen(!isOpen)}
            style={[styles.picture, styles.more, { backgroundColor: colors.fill }]}
          >
            <Icon name={isOpen ? 'chevron-left' : 'chevron-right'} color="primaryInk" />
            <Text variant="label" color="primaryInk">
              {isOpen ? 'See Less' : 'See More'}
            </Text>
            {!isOpen && <Text variant="caption">({more} more)</Text>}
          </PressableScale>
        )}
      </Rail>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  picture: { width: 140, height: 180, borderRadius: 14 },
  video: { overflow: 'hidden' },
  more: { alignItems: 'center', justifyContent: 'center', gap: SPACING.xs },
});
