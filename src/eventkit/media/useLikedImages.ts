import { useEffect, useRef, useState } from 'react';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { isEqual } from '../../core/isEqual';
import { originalPictureUrl } from '../../core/text/thumb';
import { clearCachedLikes, readBatchedLikes } from './batchedLikes';
import type { MediaViewerItem } from './MediaViewer';
import { type MediaLikes, toggleMediaLike } from './mediaLikes';

const NO_LIKES = { count: 0, mine: false };

const pickLikes = (likes: MediaLikes, urls: Set<string>) =>
  Object.fromEntries(Object.entries(likes).filter(([url]) => urls.has(url)));

/**
 * Reads and changes the likes of pictures, which are stored by the original's URL. `toggle` resolves to true
 * only if a new like was stored.
 */
export function useLikedImages(media: MediaViewerItem[], userId: string | null, eventId?: string | null) {
  const [likes, setLikes] = useState<MediaLikes>({});
  const change = useOptimisticWrite();
  const tappedUrls = useRef(new Set<string>());
  const urls = media.flatMap(({ url }) => (url ? [originalPictureUrl(url)] : []));
  const urlsKey = JSON.stringify(urls);

  useEffect(() => {
    const requestedUrls: string[] = JSON.parse(urlsKey);
    if (!requestedUrls.length) return;
    let isUnmounted = false;
    void readBatchedLikes(requestedUrls, userId, eventId).then((read) => {
      if (isUnmounted || !requestedUrls.some((url) => read[url])) return;
      const liked = requestedUrls.filter((url) => read[url]?.count);
      setLikes((now) => {
        // Keep likes that were tapped during the request.
        const next = { ...pickLikes(read, new Set(liked)), ...pickLikes(now, tappedUrls.current) };
        return isEqual(now, next) ? now : next;
      });
    });
    return () => {
      isUnmounted = true;
    };
  }, [urlsKey, userId]);

  const toggle = async (shownUrl: string | null | undefined) => {
    if (!shownUrl) return false;
    const url = originalPictureUrl(shownUrl);
    tappedUrls.current.add(url);
    const currentLikes = likes[url] ?? NO_LIKES;
    const mine = !currentLikes.mine;
    const show = (like: typeof NO_LIKES) => setLikes((now) => ({ ...now, [url]: like }));
    const isStored = await change({
      key: url,
      apply: () => show({ mine, count: Math.max(0, currentLikes.count + (mine ? 1 : -1)) }),
      undo: () => show(currentLikes),
      write: () => toggleMediaLike(url, userId, { like: mine, eventId }),
      message: mine ? 'Your like was not saved. Try again.' : 'Your like could not be taken back. Try again.',
    });
    clearCachedLikes([url]);
    return isStored && mine;
  };

  return { likeOf: (shownUrl: string) => likes[originalPictureUrl(shownUrl)], toggle };
}
