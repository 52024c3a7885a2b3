import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { eventTable } from '../../kit/eventTable';
import type { ColumnsIn, Insert, Row } from '../../records';

export interface AwardCategory {
  key: string;
  label: string;
  icon: string;
}

const SPORT_CATEGORIES: AwardCategory[] = [
  { key: 'player_of_tournament', label: 'Player of the Tournament', icon: '🏆' },
  { key: 'top_scorer', label: 'Top Goal Scorer', icon: '⚽' },
  { key: 'top_assists', label: 'Most Assists', icon: '🎯' },
  { key: 'golden_glove', label: 'Golden Glove', icon: '🧤' },
  { key: 'mvp', label: 'Most Valuable Player', icon: '⭐' },
  { key: 'best_xi', label: 'Team of the Tournament', icon: '👥' },
  { key: 'fair_play', label: 'Fair Play Award', icon: '🤝' },
  { key: 'best_young_player', label: 'Best Young Player', icon: '🌟' },
];
const MUSIC_CATEGORIES: AwardCategory[] = [
  { key: 'best_performance', label: 'Best Performance', icon: '🎤' },
  { key: 'crowd_favourite', label: 'Crowd Favourite', icon: '🔥' },
  { key: 'best_newcomer', label: 'Best Newcomer', icon: '✨' },
  { key: 'headline_act', label: 'Headline Act', icon: '🎸' },
];
const HACKATHON_CATEGORIES: AwardCategory[] = [
  { key: 'best_project', label: 'Best Project', icon: '🏆' },
  { key: 'most_innovative', label: 'Most Innovative', icon: '💡' },
  { key: 'best_design', label: 'Best Design', icon: '🎨' },
  { key: 'best_pitch', label: 'Best Pitch', icon: '🎯' },
  { key: 'people_choice', label: "People's Choice", icon: '❤️' },
];
const UNIVERSAL_CATEGORIES: AwardCategory[] = [
  { key: 'participant_of_year', label: 'Participant of the Year', icon: '🌟' },
  { key: 'most_valuable', label: 'Most Valuable', icon: '💎' },
  { key: 'best_in_show', label: 'Best in Show', icon: '🏅' },
  { key: 'special_recognition', label: 'Special Recognition', icon: '🎖️' },
];

const SPORT_KEYS = 'sport soccer rugby basketball cricket athletics tennis boxing volleyball'.split(' ');
const MUSIC_KEYS = ['music', 'festival', 'rave', 'concert', 'dj'];
const HACKATHON_KEYS = ['hackathon', 'competition', 'esports', 'gaming'];

type NewAward = Omit<Insert<'event_awards'>, 'event_id' | 'created_by'>;

/** Omits `created_by`, because clients may not read who gave an award. */
const AWARD_COLUMNS =
  'id, event_id, category, award_label, award_icon, recipient_user_id, recipient_name, recipient_club_id, recipient_club_name, stat_value, stat_label, season, notes, is_published, created_at';
export type Award = Pick<Row<'event_awards'>, ColumnsIn<typeof AWARD_COLUMNS>>;

const awards = eventTable('event_awards', [['created_at']], { columns: AWARD_COLUMNS });

export const AwardManager = {
  SPORT_CATEGORIES,
  MUSIC_CATEGORIES,
  HACKATHON_CATEGORIES,
  UNIVERSAL_CATEGORIES,

  getCategoriesForEvent(category: string | null | undefined): AwardCategory[] {
    const kind = (category ?? '').toLowerCase();
    if (SPORT_KEYS.includes(kind)) return SPORT_CATEGORIES;
    if (MUSIC_KEYS.includes(kind)) return MUSIC_CATEGORIES;
    return HACKATHON_KEYS.includes(kind) ? HACKATHON_CATEGORIES : UNIVERSAL_CATEGORIES;
  },

  /** Returns the awards, oldest first; undefined if the request fails. */
  listForEvent: (eventId: string, publishedOnly = true) =>
    callRead('AwardManager.listForEvent', () => {
      const query = backendClient
        .from('event_awards')
        .select(`${AWARD_COLUMNS}, profiles(username, avatar_url), clubs(name, logo_url)` as const)
        .eq('event_id', eventId)
        .order('created_at');
      return publishedOnly ? query.eq('is_published', true) : query;
    }),

  /** Returns the awards, newest first; undefined if the request fails. */
  listForUser: (userId: string) =>
    callRead('AwardManager.listForUser', () =>
      backendClient
        .from('event_awards')
        .select(`${AWARD_COLUMNS}, events(id, title, event_date, category)` as const)
        .match({ recipient_user_id: userId, is_published: true })
        .order('created_at', { ascending: false }),
    ),

  /** Returns the awards, newest first; undefined if the request fails. */
  listForClub: (clubId: string) =>
    callRead('AwardManager.listForClub', () =>
      backendClient
        .from('event_awards')
        .select(`${AWARD_COLUMNS}, events(title, event_date)` as const)
        .match({ recipient_club_id: clubId, is_published: true })
        .order('created_at', { ascending: false }),
    ),

  create: (eventId: string, fields: NewAward, creatorId: string) =>
    awards.create(eventId, { ...fields, created_by: creatorId }),
  publish: (awardId: string) => awards.update(awardId, { is_published: true }),
  delete: awards.delete,
};
