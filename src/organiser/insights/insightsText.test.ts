import { aggregatePosterInsights } from '../../data/events/posterInsights';
import { fanActivityText, insightsShareText } from './insightsText';

const by = (...people: string[]) => people.map((user_id) => ({ user_id, created_at: 0 }));

test('shares the stats with three fans and without hidden users', () => {
  const profiles = new Map([['thandi', { id: 'thandi', username: 'thandi', avatar_url: null }]]);
  const insights = aggregatePosterInsights({
    likes: by('hidden', 'thandi', 'fourth'),
    reactions: by('hidden', 'thandi'),
    checkins: by('thandi', 'thandi', 'hidden', 'third'),
    profiles,
  });
  expect(insights.topFans.map(fanActivityText)[0]).toBe('📍 2 showed up  ·  ❤️ 1  ·  ⚡ 1');
  expect(insightsShareText('Kwela night', insights)).toBe(
    `📊 Kwela night — the real numbers
❤️ 3 likes · ⚡ 2 reactions · 📍 4 showed up · 👀 0 reached

👑 Top fans:
1. @thandi — 2 touch downs, 1 like
2. A fan — 1 touch down, 1 like
3. A fan — 1 touch down, 0 likes

Proof on Dav Orozo — real people, not impressions.`,
  );
  expect(insightsShareText('', aggregatePosterInsights({}))).toBe(
    `📊 My Yolv — the real numbers
❤️ 0 likes · ⚡ 0 reactions · 📍 0 showed up · 👀 0 reached

Proof on Dav Orozo — real people, not impressions.`,
  );
});
