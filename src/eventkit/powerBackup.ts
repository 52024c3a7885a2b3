import { SIGNAL } from '../theme';

/** What an event runs on during load-shedding. Events store the keys. */
export const POWER_BACKUP_LABELS: Record<string, { label: string; icon: string; color: string }> = {
  grid: { label: 'Grid only', icon: 'zap-off', color: SIGNAL.warning },
  generator: { label: 'Generator', icon: 'zap', color: SIGNAL.success },
  solar: { label: 'Solar', icon: 'sun', color: SIGNAL.success },
  ups: { label: 'UPS / Inverter', icon: 'battery-charging', color: SIGNAL.success },
};
