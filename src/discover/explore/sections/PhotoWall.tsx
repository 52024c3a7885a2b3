import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../../core/text/thumb';
import { useRead } from '../../../data/kit/useRead';
import { getEventCategoryLabel } from '../../../eventkit/categories';
import { RADIUS, SPACING } from '../../../theme';
import { Button } from '../../../ui/Button';
import { gradient } from '../../../ui/gradient';
import { ListStates } from '../../../ui/ListStates';
import { SmartImage } from '../../../ui/media/SmartImage';
import { PictureLabel } from '../../../ui/PictureLabel';
import { PressableScale } from '../../../ui/PressableScale';
import { Skeleton } from '../../../ui/Skeleton';
import { Text } from '../../../ui/Text';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { PhotoWallViewer } from '../PhotoWallViewer';
import { assignToColumns, fetchPhotoWall, type PhotoWallItem } from '../photoWall';

const MAX_COLLAPSED_PHOTOS = 8;
const PHOTO_SHADE = gradient('linear-gradient(180deg, rgba(0,0,0,0) 35%, rgba(0,0,0,0.85) 85%)');

/** Masonry grid of photos taken at events. */
export function PhotoWall() {
  const { refreshKey, size } = useExploreContext();
  const { state, value = [], reload } = useRead('photos', fetchPhotoWall, String(refreshKey));
  const [isExpanded, setExpanded] = useState(false);
  const [openIndex, setOpenIndex] = useState<number | null>(null);
  const columns = size.isWide ? 4 : 2;
  const positions = assignToColumns(
    isExpanded ? value.length : Math.min(value.length, MAX_COLLAPSED_PHOTOS),
    columns,
  );
  return (
    <ExploreBlock title="📸 Photos from Zuzez">
      <ListStates
        state={state}
        label="Photos"
        onRetry={reload}
        skeleton={<Skeleton height={200} radius={RADIUS.glass} />}
        empty="No photos yet — attend events and upload your shots!"
      >
        {positions.length > 0 && (
          <View style={styles.wall}>
            {Array.from({ length: columns }, (_, column) => (
              <View key={column} style={styles.column}>
                {positions.map(
                  (position, index) =>
                    position.column === column && (
                      <WallPhoto
                        key={value[index].id}
                        item={value[index]}
                        height={position.height}
                        onPress={() => setOpenIndex(index)}
                      />
                    ),
                )}
              </View>
            ))}
          </View>
        )}
      </ListStates>
      {value.length > MAX_COLLAPSED_PHOTOS && (
        <Button
          kind="ghost"
          icon={isExpanded ? 'chevron-up' : 'chevron-down'}
          iconAt="end"
          label={isExpanded ? 'Show less' : `See more (${value.length - MAX_COLLAPSED_PHOTOS})`}
          onPress={() => setExpanded(!isExpanded)}
        />
      )}
      <PhotoWallViewer photos={value} openIndex={openIndex} onClose={() => setOpenIndex(null)} />
    </ExploreBlock>
  );
}

function WallPhoto({ item, height, onPress }: { item: PhotoWallItem; height: number; onPress: () => void }) {
  const { title, category } = item.events ?? {};
  return (
    <PressableScale
      accessibilityLabel={title ? `Photo from ${title}` : 'Photo'}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.photo, { minHeight: height }]}
    >
      <SmartImage source={thumb.thumbnail(item.media_url)} style={StyleSheet.absoluteFill} />
      {!!title && <View style={[StyleSheet.absoluteFill, PHOTO_SHADE]} />}
      {item.events && !!category && (
        <View style={styles.category}>
          <PictureLabel label={getEventCategoryLabel(item.events)} />
        </View>
      )}
      {!!title && (
        <Text variant="label" color="#ffffff" numberOfLines={2}>
          {title}
        </Text>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  wall: { flexDirection: 'row', gap: 10 },
  column: { flex: 1, minWidth: 0, gap: 10 },
  photo: {
    // Pictures of shorter columns grow to fill them.
    flexGrow: 1,
    borderRadius: RADIUS.glass,
    overflow: 'hidden',
    justifyContent: 'flex-end',
    padding: SPACING.sm + 2,
  },
  category: { position: 'absolute', top: 10, left: 10, right: 10 },
});
