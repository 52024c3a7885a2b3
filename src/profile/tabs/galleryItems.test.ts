import { activityText } from './activityText';
import { buildGalleryItems } from './galleryItems';

const reel = (media_url: string | null, media_type = 'video') => ({
  id: `reel of ${media_url}`,
  media_url,
  media_type,
  thumbnail_url: null,
  like_count: 0,
  is_liked: false,
});

test('combines gallery, reels and event media without duplicates, newest first', () => {
  const items = buildGalleryItems({
    gallery: ['old.jpg', 'party.MP4?x=1', 'odd.mp4x', 'new.jpg'],
    initialGallery: ['gone.jpg', 'old.jpg', 'party.MP4?x=1', 'odd.mp4x'],
    reels: [reel('reel.webm'), reel('still.jpg', 'image'), reel(null)],
    events: [
      {
        media: [
          { url: 'clip', type: 'video' },
          { url: 'poster.jpg', type: 'image' },
        ],
        cover_url: 'x',
      },
      { media: null, media_urls: ['poster.jpg', 'b.mov'] },
      { media: [], cover_url: 'cover.jpg' },
      {},
    ],
  });
  expect(items.map(({ source, url, isVideo }) => `${source} ${url}${isVideo ? ' plays' : ''}`)).toEqual([
    'gallery new.jpg',
    'gallery old.jpg',
    'gallery party.MP4?x=1 plays',
    'gallery odd.mp4x',
    'reel reel.webm plays',
    'reel still.jpg',
    'event clip plays',
    'event poster.jpg',
    'event b.mov plays',
    'event cover.jpg',
  ]);
});

test.each([
  ['vibe_sent', 'sipho', 'Piano', 'zap', '@sipho vibed Piano'],
  ['new_reel', null, null, 'film', 'Someone shared a new reel'],
  ['poll_vote', 'sipho', 'Piano', 'bell', '@sipho · Piano'],
])('describes activity %s of %s', (action_type, actor_username, target_title, icon, text) =>
  expect(activityText({ action_type, actor_username, target_title })).toEqual({ icon, text }),
);
