import type MaterialSet from '@expo/vector-icons/MaterialCommunityIcons';
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import glyphs from '../../assets/material-icons.json';
import font from '../../assets/material-icons.ttf';
import { createIconSet } from './iconSet';
import { Late } from './lateCode';

type Name = ComponentProps<typeof MaterialSet>['name'];
export type MaterialIconProps = Omit<ComponentProps<typeof MaterialSet>, 'name'> & { name: string };

/** The icons the app names itself, in a small font of their own (`npm run icons`). */
const Own = createIconSet(glyphs as Record<string, number>, 'material-icons', font);

/** Fetches their font before an icon asks for it. */
export const loadMaterialIcons = () => Own.loadFont();

/** All seven thousand, for names that come from stored rows. */
const wholeSet = () => import('@expo/vector-icons/MaterialCommunityIcons');

export function MaterialIcon({ name, ...rest }: MaterialIconProps) {
  if (Object.hasOwn(glyphs, name)) return <Own name={name} {...rest} />;
  return (
    <Late load={wholeSet} given={{ name: name as Name, ...rest }}>
      <View style={{ width: rest.size, height: rest.size }} />
    </Late>
  );
}
