import type { LoadComponent } from '../ui/lazyComponent';
import type { FeedFilter } from './feedFilter';
import type { StripAudience } from './feedStrips';

/** A message for the top line above the first card. It is 44 pt high and receives the props of a strip. */
export interface TopLineMessage {
  key: string;
  /** Name for the error message. */
  label: string;
  only?: StripAudience;
  /** Feed list in which the message is shown. Its code isn't loaded in others. */
  mode?: FeedFilter['mode'];
  load: LoadComponent;
}

/** Messages for the top line, the most urgent first. Only one is visible. */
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
