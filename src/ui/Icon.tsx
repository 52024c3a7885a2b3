import { type StyleProp, type TextStyle, View } from 'react-native';
import lineGlyphs from '../../assets/line-icons.json';
import lineFont from '../../assets/line-icons.ttf';
import materialGlyphs from '../../assets/material-icons.json';
import materialFont from '../../assets/material-icons.ttf';
import { type Colors, useColors } from '../theme';
import { createIconSet } from './iconSet';
import { Lazy, type LoadComponent } from './lazyComponent';

/** Icons used in the code are bundled as two small fonts, created by `npm run icons`. */
const Line = createIconSet(lineGlyphs as Record<string, number>, 'line-icons', lineFont);
const MaterialIconSet = createIconSet(
  materialGlyphs as Record<string, number>,
  'material-icons',
  materialFont,
);

/** Loads the font of the line icons. Call it before the first icon renders. */
export const loadLineIcons = () => Line.loadFont();
export const loadMaterialIcons = () => MaterialIconSet.loadFont();

/** Loads the complete line icon set, for icon names stored in the database. */
const loadAllLineIcons: LoadComponent = () => import('@expo/vector-icons/Feather');
/** Loads the complete material icon set, for icon names stored in the database. */
const loadAllMaterialIcons: LoadComponent = () => import('@expo/vector-icons/MaterialCommunityIcons');

/** Returns whether the small font contains this material icon. Other icons load the complete set. */
export const hasMaterialIcon = (name: string) => Object.hasOwn(materialGlyphs, name);

export type LineIconName = keyof typeof lineGlyphs;
export type IconProps = {
  /** A name of the line set, or of the material set if `material` is true. */
  name: LineIconName | (string & {});
  material?: boolean;
  size?: number;
  /**
   * The name of a theme colour, or a colour returned by `colors.ink()`, `colors.softInk()` or `colors.on()`.
   */
  color?: string;
  style?: StyleProp<TextStyle>;
};

/** An icon, hidden from screen readers: the surrounding control has the label. */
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
