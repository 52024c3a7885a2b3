import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { normalizeEvents } from '../../data/events/normalizeEvent';
import { queryKey } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';
import type { Event } from '../../data/records';
import { isVideoUrl } from '../../eventkit/eventMedia';

export interface PhotoWallItem {
  id: string;
  media_url: string;
  event_id: string | null;
  created_at: string;
  /** Event where the photo was taken. */
  events: (Pick<Event, 'title' | 'category'> & Partial<Pick<Event, 'categories'>>) | null;
  /** Content to report to moderators. */
  report?: { kind: 'photo' | 'moment' | 'event' | 'reel'; id: string };
}

type WallPhotoCandidate = Omit<PhotoWallItem, 'media_url'> & { media_url: string | null };

const MAX_GALLERY_PHOTOS = 30;
const MAX_WALL_PHOTOS = 60;

/** Removes duplicate pictures and sorts them, newest first. */
export function toPhotoWall(candidates: readonly WallPhotoCandidate[]): PhotoWallItem[] {
  const byUrl = new Map<string, PhotoWallItem>();
  for (const item of candidates) {
    const { media_url } = item;
    if (media_url?.startsWith('http') && !byUrl.has(media_url)) byUrl.set(media_url, { ...item, media_url });
  }
  return [...byUrl.values()]
    .sort((a, b) => b.created_at.localeCompare(a.created_at))
    .slice(0, MAX_WALL_PHOTOS);
}

const PHOTO_HEIGHTS = [200, 150, 240, 175, 215, 160];

/** Assigns each picture to the shortest column, so that all columns end at about the same height. */
export function assignToColumns(count: number, columns: number) {
  const columnHeights: number[] = Array(columns).fill(0);
  return Array.from({ length: count }, (_, index) => {
    const column = columnHeights.indexOf(Math.min(...columnHeights));
    const height = PHOTO_HEIGHTS[index % PHOTO_HEIGHTS.length];
    columnHeights[column] += height;
    return { column, height };
  });
}

/** Returns the event's cover and first pictures. */
export function eventPhotosOf({
  id,
  title,
  category,
  categories,
  created_at,
  cover_url,
  media_urls,
}: Event): WallPhotoCandidate[] {
  const item = (name: string, media_url: string | null): WallPhotoCandidate => ({
    id: `ev_${name}`,
    media_url,
    event_id: id,
    created_at,
    events: { title, category, categories },
    report: { kind: 'event', id },
  });
  const more = (media_urls ?? [])
    .slice(0, 2)
    .flatMap((url, index) =>
      typeof url === 'string' && !isVideoUrl(url) ? [item(`media_${id}_${index}`, url)] : [],
    );
  return [item(`cover_${id}`, cover_url), ...more];
}

async function readPhotoWall(): Promise<PhotoWallItem[] | undefined> {
  const [galleryPhotos, events] = await Promise.all([
    callRead('PhotoWall.taken', () => backendClient.rpc('newest_pictures', { p_limit: MAX_GALLERY_PHOTOS })),
    callRead('PhotoWall.events', () =>
      backendClient
        .rpc('listed_events', undefined, { get: true })
        .select(
          'id, cover_url, media_urls, title, category, categories, created_at, new_since, deleted_at, stands_last',
        )
        .is('deleted_at', null)
        .not('cover_url', 'is', null)
        .eq('stands_last', false)
        .order('new_since', { ascending: false })
        .limit(MAX_GALLERY_PHOTOS),
    ),
  ]);
  if (!galleryPhotos && !events) return undefined;
  return toPhotoWall([
    ...(galleryPhotos ?? []).map(({ title, category, kind, ...picture }) => ({
      ...picture,
      events: { title, category },
      report: { kind: kind as 'photo' | 'moment' | 'reel', id: picture.id },
    })),
    ...normalizeEvents((events ?? []) as object[]).flatMap(eventPhotosOf),
  ]);
}

/** Returns pictures from recent events, or undefined if all requests failed. */
export const fetchPhotoWall = () => cachedRead(queryKey('photo_wall'), readPhotoWall);
