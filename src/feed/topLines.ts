import type { LoadPart } from '../ui/lateCode';
import type { FeedFilter } from './filter';
import type { Audience } from './strips';

/** What may stand in the one line above the first card: 44 high, given what a strip is given. */
export interface TopLineStrip {
  key: string;
  /** Its name, when it fails. */
  label: string;
  only?: Audience;
  /** In this list alone: elsewhere not even its code is fetched. */
  mode?: FeedFilter['mode'];
  load: LoadPart;
}

/** The first of them that has something to say stands there, alone. */
export const TOP_LINES: TopLineStrip[] = [
  { key: 'safety', label: 'Safety alert', load: () => import('./SafetyLine') },
  {
    key: 'activity',
    label: 'Activity',
    only: 'member',
    mode: 'mine',
    load: () => import('./topLine/ActivityLine'),
  },
  { key: 'checkIn', label: 'Check in', only: 'member', load: () => import('./topLine/CheckInNudge') },
  { key: 'tonight', label: 'Tonight', load: () => import('./topLine/TonightAlert') },
  { key: 'birthday', label: 'Your birthday', only: 'member', load: () => import('./topLine/BirthdayLeadUp') },
  { key: 'goOut', label: 'Go out', load: () => import('./topLine/GoOutNudge') },
];
