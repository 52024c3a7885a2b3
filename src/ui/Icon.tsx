import Feather from '@expo/vector-icons/Feather';
import type { ComponentProps } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { type Roles, useRoles } from '../theme';
import { MaterialIcon } from './MaterialIcon';

/** Fetches the font of the line set. */
export const loadLineIcons = () => Feather.loadFont();

export type LineIcon = ComponentProps<typeof Feather>['name'];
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
