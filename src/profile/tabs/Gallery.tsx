/*
 * Shows the gallery as a grid of square tiles, with uploads that are still waiting placed ahead of
 * the stored items. One number, how many items are shown, controls folding, paging and which items
 * the likes hook receives. Tapping a tile puts its item into state, which opens the viewer;
 * deleting works from the tile or from the viewer through the same remove call.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useUnsent } from '../../data/kit/outbox';
import { openDoor } from '../../shell/doors';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { useColumn } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { NearEnd } from '../../ui/NearEnd';
import { SeeMore } from '../../ui/SeeMore';
import { Skeleton } from '../../ui/Skeleton';
import { ownPictures } from '../edit/ownPictures';
import { PictureProblem } from '../page/PictureProblem';
import { EmptyCard } from './EmptyCard';
import type { GalleryItem } from './galleryItems';
import { OwnGalleryTile, WaitingTile } from './OwnGalleryTile';
import { useGallery } from './useGallery';
import { useGalleryLikes } from './useGalleryLikes';

/**
 * Doubles as the number of placeholder tiles, so loading fills two rows of three.
 */
const FIRST = 6;
/** More at a time once it is unfolded. */
const STEP = 60;
/**
 * Tiles per row; the width calculation below depends on it and on the gap, which the grid style
 * uses too.
 */
const ACROSS = 3;
const GAP = 6;

/** The person's photos and videos, with their reels and what their events show. */
export function Gallery(given: OwnSection) {
  const { userId } = given;
  const { state, items, reload, add, remove } = useGallery(given);
  // Kept apart from the stored items, so waiting pictures show in full and do not use up places in
  // the folded view. A failed one appears twice: as a problem notice above the grid and as a tile
  // that can be dropped.
  const waiting = useUnsent(ownPictures, userId).filter(({ kind }) => kind === 'gallery');
  // Opening sets this to 60, not 6 + 60, and reaching the end then adds 60 more: 6, 60, 120.
  // Folding returns it to 6. The end marker is keyed by this number, so each step mounts a new one
  // that can fire again.
  const [shown, setShown] = useState(FIRST);
  // Holds the item itself rather than its position, so the viewer keeps its picture when the list
  // changes behind it.
  const [open, setOpen] = useState<GalleryItem | null>(null);
  const isOpen = shown > FIRST;
  // Takes the gutters and the two gaps off the column, then rounds down. With a column of 390 and
  // a gutter of 16, 346 points remain and a tile gets 115; three of them with gaps need 357 of the
  // 358 available. At 116 they would need 360, and the third would wrap onto the next row.
  const size = Math.floor((useColumn() - 2 * GUTTER - (ACROSS - 1) * GAP) / ACROSS);
  const inView = items.slice(0, shown);
  // Receives only the slice that is drawn, so the items beyond it are not passed to the likes hook
  // before they come into view.
  const { likeOf, toggle } = useGalleryLikes(inView, userId);
  const removeOpen = async (item: GalleryItem) => {
    // The viewer closes only when the removal reports success; otherwise the picture stays open.
    // Items that come from an event get no delete button, neither here nor on their tile.
    if (await remove(item)) setOpen(null);
  };

  return (
    <View style={styles.gallery}>
      <View style={styles.buttons}>
        <Button kind="soft" icon="image" label="Add Photo" onPress={add} style={styles.button} />
        <Button
          kind="soft"
          icon="film"
          label="Post Reel"
          onPress={() => openDoor('newReel', {})}
          style={styles.button}
        />
      </View>
      {waiting
        .filter((picture) => picture.sending === 'failed')
        .map((picture) => (
          <PictureProblem key={picture.id} picture={picture} />
        ))}
      <ListStates
        state={state}
        label="Part of your gallery"
        onRetry={reload}
        skeleton={
          <View style={styles.grid}>
            {Array.from({ length: FIRST }, (_, at) => (
              <Skeleton key={at} width={size} height={size} radius={14} />
            ))}
          </View>
        }
        empty={
          <EmptyCard
            icon="image"
            title="Your gallery will appear here"
            line="as you post reels and event media"
          />
        }
      >
        {items.length + waiting.length > 0 && (
          <View style={styles.grid}>
            {waiting.map((picture) => (
              <WaitingTile
                key={picture.id}
                uri={picture.localUri ?? ''}
                isVideo={picture.file?.type === 'video'}
                size={size}
                isFailed={picture.sending === 'failed'}
                onStop={() => ownPictures.drop(picture.id)}
              />
            ))}
            {inView.map((item, at) => (
              <OwnGalleryTile
                key={item.url}
                item={item}
                size={size}
                at={at + 1}
                like={likeOf(item)}
                onOpen={() => setOpen(item)}
                onLike={() => toggle(item)}
                onDelete={item.source === 'event' ? undefined : () => void remove(item)}
              />
            ))}
          </View>
        )}
      </ListStates>
      {isOpen && shown < items.length && <NearEnd key={shown} onNear={() => setShown(shown + STEP)} />}
      <SeeMore
        more={items.length - FIRST}
        isOpen={isOpen}
        onToggle={() => setShown(isOpen ? FIRST : STEP)}
        words={[`See all ${items.length}`, 'Show less']}
      />
      <AvatarViewerModal
        visible={!!open}
        uri={open?.url}
        title={open?.isVideo ? 'Video' : 'Photo'}
        isVideo={open?.isVideo}
        action={
          open &&
          open.source !== 'event' && (
            <IconButton kind="scrim" icon="trash-2" label="Delete" onPress={() => void removeOpen(open)} />
          )
        }
        onClose={() => setOpen(null)}
      />
    </View>
  );
}

/**
 * The grid's gap must stay the one used in the size calculation, or the rows no longer hold three
 * tiles.
 */
const styles = StyleSheet.create({
  gallery: { gap: ROW_GAP },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: GAP },
});
