import { SIGNAL_COLORS } from '../theme';

/** Power supply of an event during load-shedding, by the key stored in the event. */
export const POWER_BACKUP_LABELS: Record<string, { label: string; icon: string; color: string }> = {
  grid: { label: 'Grid only', icon: 'zap-off', color: SIGNAL_COLORS.warning },
  generator: { label: 'Generator', icon: 'zap', color: SIGNAL_COLORS.success },
  solar: { label: 'Solar', icon: 'sun', color: SIGNAL_COLORS.success },
  ups: { label: 'UPS / Inverter', icon: 'battery-charging', color: SIGNAL_COLORS.success },
};
