import { FlashList } from '@shopify/flash-list';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import { GalleryManager, type GalleryPhoto } from '../../data/events/galleryManager';
import { type ToggleCounts, useToggles } from '../../data/kit/useToggles';
import { openContentMenu } from '../../eventkit/contentMenu';
import { MinorVisibilityNote } from '../../eventkit/media/MinorVisibilityNote';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { listRowKeys } from '../../ui/listRowKeys';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { Sheet } from '../../ui/overlay/Sheet';
import { ProgressBar } from '../../ui/ProgressBar';
import { addToGallery, useGalleryUpload } from './addToGallery';
import { EventGalleryTile } from './EventGalleryTile';
import { type GalleryItem, hostGalleryItems, isVideoItem } from './galleryItems';

const GALLERY_ROW_KEYS = listRowKeys<GalleryItem>(({ id }) => id);

/** Reads all items at once instead of pages, because each like can change their order. */
async function readGallery(eventId: string): Promise<(ToggleCounts & { items: GalleryPhoto[] }) | undefined> {
  const items = await GalleryManager.fetchAll(eventId);
  return (
    items && {
      items,
      counts: Object.fromEntries(items.map(({ id, like_count }) => [id, like_count])),
      mine: items.filter(({ is_liked }) => is_liked).map(({ id }) => id),
    }
  );
}

/** Shows all photos and videos of an event, starting with the host's. */
export default function GallerySheet({ event, onClose }: ScreenProps<'gallery'>) {
  const userId = useAuth().user?.id ?? null;
  const { state, value, reload, applyUpdate, isOn, count, toggle } = useToggles({
    subject: `${event.id} ${userId}`,
    read: () => readGallery(event.id),
    write: GalleryManager.like,
  });
  useEventBroadcasts(event.id, 'gallery', reload);
  useEventBroadcasts(
    event.id,
    'photo_likes',
    reload,
    (likes, isNext) =>
      isNext && applyUpdate((current) => ({ ...current, counts: { ...current.counts, ...likes } })),
  );
  const { progress, pendingItem } = useGalleryUpload(event.id);
  const [playing, setPlaying] = useState<string | null>(null);
  const [openedItem, setOpenedItem] = useState<GalleryItem | null>(null);
  const items: GalleryItem[] = [...hostGalleryItems(event), ...(value?.items ?? [])];

  const open = (item: GalleryItem) => {
    if (isVideoItem(item)) setPlaying((now) => (now === item.id ? null : item.id));
    else setOpenedItem(item);
  };
  const like = (id: string) => {
    if (!userId) return showToast('Sign in to like photos!', 'info');
    void toggle(id);
  };
  const add = async () => {
    if (await addToGallery(event.id, userId)) reload();
  };

  return (
    <Sheet
      title="Community Gallery"
      caption={
        state === 'loading' && !value ? undefined : `${items.length} item${items.length === 1 ? '' : 's'}`
      }
      maxHeight={0.82}
      scroll={false}
      padded={false}
      onClose={onClose}
      footer={
        <View style={styles.foot}>
          {progress !== null && <ProgressBar value={progress} label="Sent so far" height={4} />}
          <MinorVisibilityNote />
          <Button
            wide
            label={pendingItem ? 'Try again' : '+ Add My Photo / Video'}
            busy={progress !== null}
            onPress={() => void add()}
          />
        </View>
      }
    >
      <View style={styles.grid}>
        <ListStates
          state={state}
          label="Gallery"
          onRetry={reload}
          empty={
            <EmptyState
              icon="camera"
              title="No community photos yet."
              message="Be the first to capture the vibe!"
            />
          }
        >
          {items.length > 0 && (
            <FlashList
              data={items}
              numColumns={3}
              extraData={[playing, value, isOn]}
              {...GALLERY_ROW_KEYS}
              contentContainerStyle={styles.cells}
              renderItem={({ item }) => (
                <EventGalleryTile
                  item={item}
                  isPlaying={playing === item.id}
                  likes={count(item.id)}
                  isLiked={isOn(item.id)}
                  onOpen={() => open(item)}
                  onLike={() => like(item.id)}
                  onMenu={() =>
                    void openContentMenu({
                      kind: 'photo',
                      id: item.id,
                      event,
                      userId,
                      isMine: !!item.profiles?.is_mine,
                      onRemoved: reload,
                    })
                  }
                />
              )}
            />
          )}
        </ListStates>
      </View>
      <AvatarViewerModal
        visible={!!openedItem}
        uri={openedItem?.url}
        username={openedItem?.profiles?.username ?? 'Raroz'}
        onClose={() => setOpenedItem(null)}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  grid: { flex: 1 },
  foot: { gap: SPACING.sm },
  cells: { paddingHorizontal: SPACING.lg - SPACING.xs, paddingBottom: SPACING.md },
});
