import { createKeyed, useKeyed } from '../../core/store/keyed';
import type { Row } from '../../data/records';

export type SafetyAlert = Pick<
  Row<'tam_alerts'>,
  'id' | 'title' | 'description' | 'severity' | 'suburb' | 'created_at'
>;

interface Told {
  alert: SafetyAlert | null;
  /** It came while the app was open. */
  isNew: boolean;
  /** The id of the one that was closed. */
  closed?: string;
}

const told = createKeyed<Told>({ alert: null, isNew: false });
const HERE = 'here';

/** The one grave alert around here, for whatever shows it. */
export const tellSafety = (next: Told) => told.change(HERE, next);

/** Closed once, it is closed everywhere. */
export const dismissSafety = (closed: string) => told.change(HERE, { closed });

export function useSafetyAlert() {
  const { alert, isNew, closed } = useKeyed(told, HERE);
  return { alert: alert?.id === closed ? null : alert, isNew };
}
