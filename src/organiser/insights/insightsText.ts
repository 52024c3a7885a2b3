import { pluralize } from '../../core/text/numbers';
import type { PosterFan, PosterInsights } from '../../data/events/posterInsights';

/** Returns an attendee's activity at the event in one line. */
export const fanActivityText = ({ touchdowns, likes, reactions }: PosterFan) =>
  [
    touchdowns > 0 && `📍 ${touchdowns} showed up`,
    likes > 0 && `❤️ ${likes}`,
    reactions > 0 && `⚡ ${reactions}`,
  ]
    .filter(Boolean)
    .join('  ·  ');

/** Returns the event's stats as text to share. Users in ghost mode appear as "A fan", not by their alias. */
export function insightsShareText(title: string | null | undefined, { totals, topFans }: PosterInsights) {
  const fanLines = [
    `📊 ${title || 'My Yolv'} — the real numbers`,
    `❤️ ${totals.likes} likes · ⚡ ${totals.reactions} reactions · 📍 ${totals.touchdowns} showed up · 👀 ${totals.reach} reached`,
  ];
  if (topFans.length) fanLines.push('', '👑 Top fans:');
  for (const [at, { username, touchdowns, likes }] of topFans.slice(0, 3).entries()) {
    const touchDownText = touchdowns > 0 ? `${pluralize(touchdowns, 'touch down')}, ` : '';
    fanLines.push(
      `${at + 1}. ${username ? `@${username}` : 'A fan'} — ${touchDownText}${pluralize(likes, 'like')}`,
    );
  }
  return [...fanLines, '', 'Proof on Dav Orozo — real people, not impressions.'].join('\n');
}
