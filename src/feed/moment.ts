import type { LoadPart } from '../ui/lateCode';
import type { Audience } from './strips';

/** What may stand in the one line above the first card: 44 high, given what a strip is given. */
export interface Moment {
  key: string;
  /** Its name, when it fails. */
  label: string;
  only?: Audience;
  load: LoadPart;
}

/** The first of them that has something to say stands there, alone. */
export const MOMENTS: Moment[] = [
  { key: 'safety', label: 'Safety alert', load: () => import('./SafetyLine') },
  { key: 'checkIn', label: 'Check in', only: 'member', load: () => import('./moment/CheckInNudge') },
  { key: 'tonight', label: 'Tonight', load: () => import('./moment/TonightAlert') },
  { key: 'birthday', label: 'Your birthday', only: 'member', load: () => import('./moment/BirthdayLeadUp') },
  { key: 'goOut', label: 'Go out', load: () => import('./moment/GoOutNudge') },
];
