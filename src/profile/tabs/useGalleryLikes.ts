import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { onSignOut } from '../../core/store/userSession';
import { ReelsObservers } from '../../data/kit/observers';
import { ReelsRepository } from '../../data/reels/reelsRepository';
import { useLikedImages } from '../../eventkit/media/useLikedImages';
import type { ProfileGalleryItem } from './galleryItems';

/** Reel likes changed since the gallery was cached, all under one key. */
const likeChanges = createKeyedStore<Record<string, boolean>>({});
onSignOut(likeChanges.clear);
const showReelLike = (reelId: string, isLiked: boolean) => likeChanges.change('', { [reelId]: isLiked });
ReelsObservers.subscribe('reel_liked_changed', ({ reelId, isLiked }) => showReelLike(reelId, isLiked));

/** Likes of gallery items: reels use their own likes, pictures those of their URL. */
export function useGalleryLikes(items: readonly ProfileGalleryItem[], userId: string) {
  const pictures = items.filter(({ like }) => !like);
  const { likeOf: likeOfPicture, toggle } = useLikedImages(pictures, userId);
  const now = useKeyedValue(likeChanges, '');
  const change = useOptimisticWrite();

  const likeOf = ({ id = '', like, url }: ProfileGalleryItem) => {
    if (!like) return likeOfPicture(url);
    const mine = now[id] ?? like.mine;
    return { mine, count: like.count + Number(mine) - Number(like.mine) };
  };

  async function toggleReel(id: string, isLiked: boolean) {
    await change({
      key: id,
      apply: () => showReelLike(id, isLiked),
      undo: () => showReelLike(id, !isLiked),
      write: () => ReelsRepository.toggleLike({ reelId: id, userId, isLiked }),
      message: 'Your like was not saved. Try again.',
    });
  }

  return {
    likeOf,
    toggle: (item: ProfileGalleryItem) =>
      void (item.like && item.id ? toggleReel(item.id, !likeOf(item)?.mine) : toggle(item.url)),
  };
}
