import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { ReelsRepository } from '../../data/reels/reelsRepository';
import { useLikedImages } from '../../eventkit/media/useLikedImages';
import type { GalleryItem } from './galleryItems';

/** How the items are liked: a reel as everywhere else, a picture by its address. */
export function useGalleryLikes(items: readonly GalleryItem[], userId: string) {
  const pictures = items.filter(({ like }) => !like).map(({ likedAs }) => ({ url: likedAs }));
  const { likes, toggle } = useLikedImages(pictures, userId);
  /** What the person has changed since the reels were read. */
  const [tapped, setTapped] = useState<Record<string, boolean>>({});
  const change = useOptimistic();

  const likeOf = ({ id = '', like, likedAs }: GalleryItem) => {
    if (!like) return likes[likedAs];
    const mine = tapped[id] ?? like.mine;
    return { mine, count: like.count + Number(mine) - Number(like.mine) };
  };

  async function toggleReel(id: string, isLiked: boolean) {
    const show = (mine: boolean) => setTapped((now) => ({ ...now, [id]: mine }));
    await change({
      key: id,
      apply: () => show(isLiked),
      undo: () => show(!isLiked),
      write: () => ReelsRepository.toggleLike({ reelId: id, userId, isLiked }),
      message: 'Your like was not saved. Try again.',
    });
  }

  return {
    likeOf,
    toggle: (item: GalleryItem) =>
      void (item.like && item.id ? toggleReel(item.id, !likeOf(item)?.mine) : toggle(item.likedAs)),
  };
}
