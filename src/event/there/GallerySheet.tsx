import { FlashList } from '@shopify/flash-list';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import { GalleryManager, type GalleryRow } from '../../data/events/galleryManager';
import { type Toggles, useToggles } from '../../data/kit/useToggles';
import { SeenBy } from '../../eventkit/media/SeenBy';
import { useEventNews } from '../../eventkit/useEventNews';
import { openWrittenMenu } from '../../eventkit/writtenMenu';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { Sheet } from '../../ui/overlay/Sheet';
import { ProgressBar } from '../../ui/ProgressBar';
import { rowNames } from '../../ui/rowNames';
import { addToGallery, useGalleryUpload } from './addToGallery';
import { EventGalleryTile } from './EventGalleryTile';
import { type GalleryItem, hostItems, isVideoItem } from './galleryItems';

const NAMES = rowNames<GalleryItem>(({ id }) => id);

/** All at once and not by `usePages`: the most liked stand first, and every like may move one. */
async function readGallery(eventId: string): Promise<(Toggles & { items: GalleryRow[] }) | undefined> {
  const items = await GalleryManager.fetchAll(eventId);
  return (
    items && {
      items,
      counts: Object.fromEntries(items.map(({ id, like_count }) => [id, like_count])),
      mine: items.filter(({ is_liked }) => is_liked).map(({ id }) => id),
    }
  );
}

/** Everything people took at an event, behind what its host shows. */
export default function GallerySheet({ event, onClose }: DoorProps<'gallery'>) {
  const userId = useAuth().user?.id ?? null;
  const { state, value, reload, take, isOn, count, toggle } = useToggles({
    subject: `${event.id} ${userId}`,
    read: () => readGallery(event.id),
    write: GalleryManager.like,
  });
  useEventNews(event.id, 'gallery', reload);
  useEventNews(
    event.id,
    'photo_likes',
    reload,
    (likes, isNext) => isNext && take((known) => ({ ...known, counts: { ...known.counts, ...likes } })),
  );
  const { part, waiting } = useGalleryUpload(event.id);
  const [playing, setPlaying] = useState<string | null>(null);
  const [shown, setShown] = useState<GalleryItem | null>(null);
  const items: GalleryItem[] = [...hostItems(event), ...(value?.items ?? [])];

  const open = (item: GalleryItem) => {
    if (isVideoItem(item)) setPlaying((now) => (now === item.id ? null : item.id));
    else setShown(item);
  };
  const like = (id: string) => {
    if (!userId) return tell('Sign in to like photos!', 'info');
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
          {part !== null && <ProgressBar value={part} label="Sent so far" height={4} />}
          <SeenBy />
          <Button
            wide
            label={waiting ? 'Try again' : '+ Add My Photo / Video'}
            busy={part !== null}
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
              {...NAMES}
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
                    void openWrittenMenu({
                      kind: 'photo',
                      id: item.id,
                      event,
                      userId,
                      isMine: !!item.profiles?.is_mine,
                      onGone: reload,
                    })
                  }
                />
              )}
            />
          )}
        </ListStates>
      </View>
      <AvatarViewerModal
        visible={!!shown}
        uri={shown?.url}
        username={shown?.profiles?.username ?? 'Raroz'}
        onClose={() => setShown(null)}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  grid: { flex: 1 },
  foot: { gap: SPACING.sm },
  cells: { paddingHorizontal: SPACING.lg - SPACING.xs, paddingBottom: SPACING.md },
});
