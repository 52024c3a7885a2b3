import { Chip } from '../../ui/Chip';

export type MetaChipProps = {
  label: string;
  icon?: string;
  color?: string;
  /** Opens something. */
  pressable?: () => void;
};

/** One fact of the event. */
export const MetaChip = ({ pressable, ...chip }: MetaChipProps) => <Chip {...chip} onPress={pressable} />;
