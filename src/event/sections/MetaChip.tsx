import { alpha } from '../../theme';
import { Chip } from '../../ui/Chip';

export type MetaChipProps = {
  label: string;
  icon?: string;
  color?: string;
  /** Opens something. */
  pressable?: () => void;
  /** With a border in its colour. */
  outlined?: boolean;
};

/** One fact of the event. */
export function MetaChip({ pressable, outlined, color, ...chip }: MetaChipProps) {
  return (
    <Chip
      {...chip}
      color={color}
      onPress={pressable}
      style={outlined && color ? { borderWidth: 1, borderColor: alpha(color, 0.4) } : undefined}
    />
  );
}
