import { counted } from '../../core/text/grouped';
import type { PosterFan, PosterInsights } from '../../data/events/posterInsights';

/** What somebody did at the event, in one line. */
export const deedsOf = ({ touchdowns, likes, reactions }: PosterFan) =>
  [
    touchdowns > 0 && `📍 ${touchdowns} showed up`,
    likes > 0 && `❤️ ${likes}`,
    reactions > 0 && `⚡ ${reactions}`,
  ]
    .filter(Boolean)
    .join('  ·  ');

/** The event's numbers as its organiser sends them on. Nobody who hides is named in it, not by an alias either. */
export function insightsText(title: string | null | undefined, { totals, topFans }: PosterInsights) {
  const lines = [
    `📊 ${title || 'My Yolv'} — the real numbers`,
    `❤️ ${totals.likes} likes · ⚡ ${totals.reactions} reactions · 📍 ${totals.touchdowns} showed up · 👀 ${totals.reach} reached`,
  ];
  if (topFans.length) lines.push('', '👑 Top fans:');
  for (const [at, { username, touchdowns, likes }] of topFans.slice(0, 3).entries()) {
    const came = touchdowns > 0 ? `${counted(touchdowns, 'touch down')}, ` : '';
    lines.push(`${at + 1}. ${username ? `@${username}` : 'A fan'} — ${came}${counted(likes, 'like')}`);
  }
  return [...lines, '', 'Proof on Dav Orozo — real people, not impressions.'].join('\n');
}
