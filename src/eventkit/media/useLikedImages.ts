import { useEffect, useRef, useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { isSame } from '../../core/isSame';
import { forgetLikes, readLikes } from './gatheredLikes';
import type { ViewerItem } from './MediaViewer';
import { type MediaLikes, toggleMediaLike } from './mediaLikes';

const NONE = { count: 0, mine: false };

const only = (likes: MediaLikes, urls: Set<string>) =>
  Object.fromEntries(Object.entries(likes).filter(([url]) => urls.has(url)));

/** How the pictures are liked. `toggle` answers true once a like (not the taking back of one) is stored. */
export function useLikedImages(media: ViewerItem[], userId: string | null, eventId?: string | null) {
  const [likes, setLikes] = useState<MediaLikes>({});
  const change = useOptimistic();
  const tapped = useRef(new Set<string>());
  const urls = media.flatMap(({ url }) => (url ? [url] : []));
  const wanted = JSON.stringify(urls);

  useEffect(() => {
    const asked: string[] = JSON.parse(wanted);
    if (!asked.length) return;
    let gone = false;
    void readLikes(asked, userId, eventId).then((read) => {
      if (gone || !asked.some((url) => read[url])) return;
      const liked = asked.filter((url) => read[url]?.count);
      setLikes((now) => {
        // What was tapped while the answer was on its way is newer.
        const next = { ...only(read, new Set(liked)), ...only(now, tapped.current) };
        return isSame(now, next) ? now : next;
      });
    });
    return () => {
      gone = true;
    };
  }, [wanted, userId]);

  const toggle = async (url: string | null | undefined) => {
    if (!url) return false;
    tapped.current.add(url);
    const was = likes[url] ?? NONE;
    const mine = !was.mine;
    const show = (like: typeof NONE) => setLikes((now) => ({ ...now, [url]: like }));
    const stored = await change({
      key: url,
      apply: () => show({ mine, count: Math.max(0, was.count + (mine ? 1 : -1)) }),
      undo: () => show(was),
      write: () => toggleMediaLike(url, userId, { like: mine, eventId }),
      message: mine ? 'Your like was not saved. Try again.' : 'Your like could not be taken back. Try again.',
    });
    forgetLikes([url]);
    return stored && mine;
  };

  return { likes, toggle };
}
