import font from '@expo/vector-icons/build/vendor/react-native-vector-icons/Fonts/Feather.ttf';
import glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Feather.json';
import type { StyleProp, TextStyle } from 'react-native';
import { type Roles, useRoles } from '../theme';
import { createIconSet } from './iconSet';
import { MaterialIcon } from './MaterialIcon';

const Feather = createIconSet(glyphs, 'feather', font);

/** Fetches the font of the line set. */
export const loadLineIcons = () => Feather.loadFont();

export type LineIcon = keyof typeof glyphs;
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
    size,
    color: color in roles ? (roles[color as keyof Roles] as string) : color,
    style: [{ width: size, height: size, lineHeight: size, textAlign: 'center' } as const, style],
    allowFontScaling: false,
    'aria-hidden': true,
    selectable: false,
  };
  return material ? <MaterialIcon name={name} {...drawn} /> : <Feather name={name as LineIcon} {...drawn} />;
}
