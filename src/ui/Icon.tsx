import { type StyleProp, type TextStyle, View } from 'react-native';
import lineGlyphs from '../../assets/line-icons.json';
import lineFont from '../../assets/line-icons.ttf';
import materialGlyphs from '../../assets/material-icons.json';
import materialFont from '../../assets/material-icons.ttf';
import { type Roles, useRoles } from '../theme';
import { createIconSet } from './iconSet';
import { Late, type LoadPart } from './lateCode';

/** The icons that the app names itself stand in two small fonts (`npm run icons`). */
const Line = createIconSet(lineGlyphs as Record<string, number>, 'line-icons', lineFont);
const Material = createIconSet(materialGlyphs as Record<string, number>, 'material-icons', materialFont);

/** Fetch the fonts before an icon asks for them. */
export const loadLineIcons = () => Line.loadFont();
export const loadMaterialIcons = () => Material.loadFont();

/** All others, for names that come from stored rows. */
const allLine: LoadPart = () => import('@expo/vector-icons/Feather');
const allMaterial: LoadPart = () => import('@expo/vector-icons/MaterialCommunityIcons');

/** Whether the app's small font has a material icon: others load the whole set. */
export const hasMaterialIcon = (name: string) => Object.hasOwn(materialGlyphs, name);

export type LineIcon = keyof typeof lineGlyphs;
export type IconProps = {
  /** A name of the line set; with `material`, of the material set. */
  name: LineIcon | (string & {});
  material?: boolean;
  size?: number;
  /** A role, or a colour that has gone through `ink`, `softInk` or `on`. */
  color?: string;
  style?: StyleProp<TextStyle>;
};

/** Decoration: what it means is said by the control it stands in. */
export function Icon({ name, material, size = 20, color = 'text', style }: IconProps) {
  const roles = useRoles();
  const drawn = {
    name,
    size,
    color: color in roles ? (roles[color as keyof Roles] as string) : color,
    style: [{ width: size, height: size, lineHeight: size, textAlign: 'center' } as const, style],
    allowFontScaling: false,
    'aria-hidden': true,
    selectable: false,
  };
  const Own = material ? Material : Line;
  if (material ? hasMaterialIcon(name) : Object.hasOwn(lineGlyphs, name)) return <Own {...drawn} />;
  return (
    <Late load={material ? allMaterial : allLine} given={drawn}>
      <View style={{ width: size, height: size }} />
    </Late>
  );
}
