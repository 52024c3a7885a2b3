import { type StyleProp, type TextStyle, View } from 'react-native';
import lineGlyphs from '../../assets/line-icons.json';
import lineFont from '../../assets/line-icons.ttf';
import materialGlyphs from '../../assets/material-icons.json';
import materialFont from '../../assets/material-icons.ttf';
import { type Colors, useColors } from '../theme';
import { createIconSet } from './iconSet';
import { Lazy, type LoadComponent } from './lazyComponent';

/** The icons that the app names itself stand in two small fonts (`npm run icons`). */
const Line = createIconSet(lineGlyphs as Record<string, number>, 'line-icons', lineFont);
const MaterialIconSet = createIconSet(
  materialGlyphs as Record<string, number>,
  'material-icons',
  materialFont,
);

/** Fetch the fonts before an icon asks for them. */
export const loadLineIcons = () => Line.loadFont();
export const loadMaterialIcons = () => MaterialIconSet.loadFont();

/** All others, for names that come from stored rows. */
const loadAllLineIcons: LoadComponent = () => import('@expo/vector-icons/Feather');
const loadAllMaterialIcons: LoadComponent = () => import('@expo/vector-icons/MaterialCommunityIcons');

/** Whether the app's small font has a material icon: others load the whole set. */
export const hasMaterialIcon = (name: string) => Object.hasOwn(materialGlyphs, name);

export type LineIconName = keyof typeof lineGlyphs;
export type IconProps = {
  /** A name of the line set; with `material`, of the material set. */
  name: LineIconName | (string & {});
  material?: boolean;
  size?: number;
  /** A role, or a colour that has gone through `ink`, `softInk` or `on`. */
  color?: string;
  style?: StyleProp<TextStyle>;
};

/** Decoration: what it means is said by the control it stands in. */
export function Icon({ name, material, size = 20, color = 'text', style }: IconProps) {
  const colors = useColors();
  const iconProps = {
    name,
    size,
    color: color in colors ? (colors[color as keyof Colors] as string) : color,
    style: [{ width: size, height: size, lineHeight: size, textAlign: 'center' } as const, style],
    allowFontScaling: false,
    'aria-hidden': true,
    selectable: false,
  };
  const IconSet = material ? MaterialIconSet : Line;
  if (material ? hasMaterialIcon(name) : Object.hasOwn(lineGlyphs, name)) return <IconSet {...iconProps} />;
  return (
    <Lazy load={material ? loadAllMaterialIcons : loadAllLineIcons} props={iconProps}>
      <View style={{ width: size, height: size }} />
    </Lazy>
  );
}
