import type { Crew } from '../../data/people/crewManager';
import { useColors } from '../../theme';
import { hasMaterialIcon } from '../../ui/Icon';

/** Material icons for crews; the first is the default. */
export const CREW_ICONS = [
  'account-group',
  'fire',
  'crown',
  'guitar-electric',
  'soccer',
  'glass-cocktail',
  'rocket-launch',
  'heart',
  'star',
  'compass',
] as const;

/** Crew colors; the first is the default. */
export const CREW_COLORS = [
  '#7c3aed',
  '#ec4899',
  '#10b981',
  '#f97316',
  '#3b82f6',
  '#f59e0b',
  '#06b6d4',
  '#ef4444',
] as const;

/** Returns a crew's icon and color, with defaults. */
export function useCrewStyle({ icon, color }: Pick<Crew, 'icon' | 'color'>) {
  const { primary } = useColors();
  return { icon: icon && hasMaterialIcon(icon) ? icon : CREW_ICONS[0], color: color || primary };
}
