import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useUnsentEntries } from '../../data/kit/outbox';
import { openScreen } from '../../shell/screens';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { useColumnWidth } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { SeeMoreButton } from '../../ui/SeeMoreButton';
import { Skeleton } from '../../ui/Skeleton';
import { pictureOutbox } from '../edit/pictureOutbox';
import { UnsentPictureNotice } from '../page/UnsentPictureNotice';
import { EmptyListCard } from './EmptyListCard';
import type { ProfileGalleryItem } from './galleryItems';
import { OwnGalleryTile, UnsentGalleryTile } from './OwnGalleryTile';
import { useGalleryLikes } from './useGalleryLikes';
import { useOwnGallery } from './useOwnGallery';

const INITIAL_ITEMS = 6;
/** Items added per step after the gallery is expanded. */
const ITEMS_PER_STEP = 60;
const COLUMN_COUNT = 3;
const TILE_GAP = 6;

export function OwnGallery(slotProps: ProfileSlotProps) {
  const { userId } = slotProps;
  const { state, items, reload, add, remove } = useOwnGallery(slotProps);
  const unsentItems = useUnsentEntries(pictureOutbox, userId).filter(({ kind }) => kind === 'gallery');
  const [visibleCount, setVisibleCount] = useState(INITIAL_ITEMS);
  const [open, setOpen] = useState<ProfileGalleryItem | null>(null);
  const isOpen = visibleCount > INITIAL_ITEMS;
  const size = Math.floor((useColumnWidth() - 2 * GUTTER - (COLUMN_COUNT - 1) * TILE_GAP) / COLUMN_COUNT);
  const inView = items.slice(0, visibleCount);
  const { likeOf, toggle } = useGalleryLikes(inView, userId);
  const removeOpen = async (item: ProfileGalleryItem) => {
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
          onPress={() => openScreen('newReel', {})}
          style={styles.button}
        />
      </View>
      {unsentItems
        .filter((picture) => picture.sending === 'failed')
        .map((picture) => (
          <UnsentPictureNotice key={picture.id} picture={picture} />
        ))}
      <ListStates
        state={state}
        label="Part of your gallery"
        onRetry={reload}
        skeleton={
          <View style={styles.grid}>
            {Array.from({ length: INITIAL_ITEMS }, (_, index) => (
              <Skeleton key={index} width={size} height={size} radius={14} />
            ))}
          </View>
        }
        empty={
          <EmptyListCard
            icon="image"
            title="Your gallery will appear here"
            text="as you post reels and event media"
          />
        }
      >
        {items.length + unsentItems.length > 0 && (
          <View style={styles.grid}>
            {unsentItems.map((picture) => (
              <UnsentGalleryTile
                key={picture.id}
                uri={picture.localUri ?? ''}
                isVideo={picture.file?.type === 'video'}
                size={size}
                isFailed={picture.sending === 'failed'}
                onStop={() => pictureOutbox.drop(picture.id)}
              />
            ))}
            {inView.map((item, index) => (
              <OwnGalleryTile
                key={item.url}
                item={item}
                size={size}
                at={index + 1}
                like={likeOf(item)}
                onOpen={() => setOpen(item)}
                onLike={() => toggle(item)}
                onDelete={item.source === 'event' ? undefined : () => void remove(item)}
              />
            ))}
          </View>
        )}
      </ListStates>
      {isOpen && visibleCount < items.length && (
        <ListEndSentinel key={visibleCount} onNear={() => setVisibleCount(visibleCount + ITEMS_PER_STEP)} />
      )}
      <SeeMoreButton
        hiddenCount={items.length - INITIAL_ITEMS}
        isOpen={isOpen}
        onToggle={() => setVisibleCount(isOpen ? INITIAL_ITEMS : ITEMS_PER_STEP)}
        labels={[`See all ${items.length}`, 'Show less']}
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

const styles = StyleSheet.create({
  gallery: { gap: ROW_GAP },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: TILE_GAP },
});
