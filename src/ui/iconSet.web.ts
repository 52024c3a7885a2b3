import type createPhoneSet from '@expo/vector-icons/createIconSet';
import { createElement } from 'react';
import { Text, type TextProps } from 'react-native';

type IconProps = TextProps & { name: string; size?: number; color?: string };

/** Creates an icon component from a font. Browsers load the font without the Expo font module. */
export const createIconSet = ((glyphs: Record<string, number>, family: string, font: string) => {
  // The static start page already defines the fonts (`src/app/opening/build/finishPage.ts`).
  if (![...document.fonts].some((face) => face.family === family))
    document.fonts.add(new FontFace(family, `url(${font})`));
  const letter = {
    fontFamily: family,
    fontWeight: 'normal',
    fontStyle: 'normal',
    // Chrome on Android scales text, and an enlarged icon would cover the text next to it.
    textSizeAdjust: '100%',
  } as const;
  return ({ name, size = 12, color = 'black', style, ...rest }: IconProps) =>
    createElement(
      Text,
      { ...rest, style: [{ fontSize: size, color }, style, letter] },
      String.fromCodePoint(glyphs[name] ?? 63),
    );
}) as unknown as typeof createPhoneSet;
