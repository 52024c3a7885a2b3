import { Chip } from '../../ui/Chip';

export type MetaChipProps = {
  label: string;
  icon?: string;
  color?: string;
  /** Called on tap. Without it, the chip isn't pressable. */
  pressable?: () => void;
};

/** Shows one fact of the event as a chip. */
export const MetaChip = ({ pressable, ...chip }: MetaChipProps) => <Chip {...chip} onPress={pressable} />;
