import { getOwnValue } from '../../core/text/records';
import type { Event } from '../records';
import sports from './sports.json';

/** Rules and terms of a sport. Fields that don't apply are missing. */
export interface SportMeta {
  name: string;
  icon: string;
  color: string;
  team_sport: boolean;
  individual_sport: boolean;
  scoring_unit: string;
  default_periods?: number;
  period_label?: string;
  /** In minutes. */
  period_duration?: number;
  extra_time?: boolean;
  penalties?: boolean;
  event_types?: string[];
  table_columns?: string[];
  stats_categories?: string[];
  match_data_template?: Record<string, unknown>;
  disciplines?: string[];
}

export const SPORT_REGISTRY: Readonly<Record<string, SportMeta>> = sports;
export const SPORT_KEYS = Object.keys(SPORT_REGISTRY);

/** Returns the sport with exactly this key, else "Other Sport". */
export const sportMeta = (key: string | null | undefined): SportMeta =>
  getOwnValue(SPORT_REGISTRY, key) ?? SPORT_REGISTRY.other;

/** Maps sports of the event form to registry keys, for synonyms and variants. */
const SPORT_ALIASES: Record<string, string> = {
  football: 'soccer',
  mma: 'boxing',
  kickboxing: 'judo',
  karate: 'judo',
  taekwondo: 'judo',
  kungfu: 'judo',
  muaythai: 'judo',
  bjj: 'judo',
  capoeira: 'judo',
  marathon: 'athletics',
  charity_run: 'athletics',
  fun_run: 'athletics',
  trailrunning: 'cross_country',
  mountainbike: 'cycling',
  bmx: 'cycling',
  powerlifting: 'weightlifting',
  icehockey: 'ice_hockey',
  fieldhockey: 'hockey',
  softball: 'baseball',
  americanfootball: 'american_football',
  beachvolleyball: 'volleyball',
  tabletennis: 'table_tennis',
  polo: 'equestrian',
  kayaking: 'rowing',
  canoeing: 'rowing',
  billiards: 'snooker',
  bowling: 'bowls',
  esports_sport: 'esports',
  karting: 'motorsport',
  f1: 'motorsport',
};

const sportKeyOf = (word: string | null | undefined) => {
  const name = (word ?? '').trim().toLowerCase();
  const key = getOwnValue(SPORT_ALIASES, name) ?? name;
  return getOwnValue(SPORT_REGISTRY, key) && key;
};

/** Returns the sport from the event's type or categories; "other" if none matches. */
export function sportOf({
  sport_type,
  categories,
  category,
}: Pick<Event, 'sport_type' | 'categories' | 'category'>) {
  const candidates = [sport_type, ...(Array.isArray(categories) ? categories : []), category];
  return candidates.map(sportKeyOf).find(Boolean) ?? 'other';
}
