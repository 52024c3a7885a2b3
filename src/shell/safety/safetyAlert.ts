import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import type { Row } from '../../data/records';

export type SafetyAlert = Pick<
  Row<'tam_alerts'>,
  'id' | 'title' | 'description' | 'severity' | 'suburb' | 'created_at'
>;

interface SafetyAlertState {
  alert: SafetyAlert | null;
  /** The alert arrived while the app was open. */
  isNew: boolean;
  /** Id of the alert that the user has closed. */
  closedId?: string;
}

const alertStore = createKeyedStore<SafetyAlertState>({ alert: null, isNew: false });
const STORE_KEY = 'here';

/** Stores the current severe alert for all components that show it. */
export const setSafetyAlert = (next: SafetyAlertState) => alertStore.change(STORE_KEY, next);

/** Closes the alert on all screens. */
export const dismissSafetyAlert = (alertId: string) => alertStore.change(STORE_KEY, { closedId: alertId });

export function useSafetyAlert() {
  const { alert, isNew, closedId } = useKeyedValue(alertStore, STORE_KEY);
  return { alert: alert?.id === closedId ? null : alert, isNew };
}
