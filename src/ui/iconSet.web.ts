import type createPhoneSet from '@expo/vector-icons/createIconSet';
import { createElement } from 'react';
import { Text, type TextProps } from 'react-native';

type IconProps = TextProps & { name: string; size?: number; color?: string };

/** A browser loads fonts by itself; an icon is one letter of its font. */
export const createIconSet = ((glyphs: Record<string, number>, family: string, font: string) => {
  // The finished page names the fonts itself (`opening/build/finishPage.ts`).
  if (![...document.fonts].some((face) => face.family === family))
    document.fonts.add(new FontFace(family, `url(${font})`));
  const letter = {
    fontFamily: family,
    fontWeight: 'normal',
    fontStyle: 'normal',
    // Chrome on Android: an icon larger than its box would cover the text beside it.
    textSizeAdjust: '100%',
  } as const;
  return ({ name, size = 12, color = 'black', style, ...rest }: IconProps) =>
    createElement(
      Text,
      { ...rest, style: [{ fontSize: size, color }, style, letter] },
      String.fromCodePoint(glyphs[name] ?? 63),
    );
}) as unknown as typeof createPhoneSet;
