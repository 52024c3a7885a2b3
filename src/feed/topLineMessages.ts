import type { LoadComponent } from '../ui/lazyComponent';
import type { FeedFilter } from './feedFilter';
import type { StripAudience } from './feedStrips';

/** What may stand in the one line above the first card: 44 high, given what a strip is given. */
export interface TopLineMessage {
  key: string;
  /** Its name, when it fails. */
  label: string;
  only?: StripAudience;
  /** In this list alone: elsewhere not even its code is fetched. */
  mode?: FeedFilter['mode'];
  load: LoadComponent;
}

/** The first of them that has something to say stands there, alone. */
export const TOP_LINE_MESSAGES: TopLineMessage[] = [
  { key: 'safety', label: 'Safety alert', load: () => import('./SafetyAlertTopLine') },
  {
    key: 'activity',
    label: 'Activity',
    only: 'member',
    mode: 'mine',
    load: () => import('./topLine/HostActivityLine'),
  },
  { key: 'checkIn', label: 'Check in', only: 'member', load: () => import('./topLine/CheckInNudge') },
  { key: 'tonight', label: 'Tonight', load: () => import('./topLine/TonightAlert') },
  {
    key: 'birthday',
    label: 'Your birthday',
    only: 'member',
    load: () => import('./topLine/BirthdaySuggestions'),
  },
  { key: 'goOut', label: 'Go out', load: () => import('./topLine/GoOutNudge') },
];
