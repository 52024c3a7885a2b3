import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import type { Row } from '../../data/records';

export type SafetyAlert = Pick<
  Row<'tam_alerts'>,
  'id' | 'title' | 'description' | 'severity' | 'suburb' | 'created_at'
>;

interface SafetyAlertState {
  alert: SafetyAlert | null;
  /** It came while the app was open. */
  isNew: boolean;
  /** The id of the one that was closed. */
  closedId?: string;
}

const alertStore = createKeyedStore<SafetyAlertState>({ alert: null, isNew: false });
const STORE_KEY = 'here';

/** The one grave alert around here, for whatever shows it. */
export const setSafetyAlert = (next: SafetyAlertState) => alertStore.change(STORE_KEY, next);

/** Closed once, it is closed everywhere. */
export const dismissSafetyAlert = (alertId: string) => alertStore.change(STORE_KEY, { closedId: alertId });

export function useSafetyAlert() {
  const { alert, isNew, closedId } = useKeyedValue(alertStore, STORE_KEY);
  return { alert: alert?.id === closedId ? null : alert, isNew };
}
