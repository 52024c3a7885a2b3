import {
  Text as NativeText,
  type TextProps as NativeTextProps,
  StyleSheet,
  type TextStyle,
} from 'react-native';
import {
  type Colors,
  MAX_FONT_SCALE,
  MAX_LIST_FONT_SCALE,
  MAX_TITLE_FONT_SCALE,
  TEXT_STYLES,
  useColors,
} from '../theme';
import { FONT_FAMILY } from '../theme/fontFamily';

type TextVariant = keyof typeof TEXT_STYLES;

/** Names of the theme colours that are meant for text. */
type TextColor = 'text' | 'muted' | 'primaryInk' | 'accent' | 'onPrimary';

export type TextProps = NativeTextProps & {
  variant?: TextVariant;
  /**
   * The name of a theme colour, or a colour returned by `colors.ink()`, `colors.softInk()` or `colors.on()`.
   */
  color?: TextColor | (string & {});
  center?: boolean;
};

/** Heading levels by text variant. Other texts with a heading role get level 2. */
const HEADING_LEVELS: Partial<Record<TextVariant, number>> = {
  display: 1,
  title: 1,
  sheetTitle: 2,
  heading: 2,
};

/** Makes pressable text react to the Enter key, which browsers only do for buttons. */
const pressOnEnter = (press: () => void) => ({
  onKeyDown: ({ key, target, currentTarget }: KeyboardEvent) => {
    if (key === 'Enter' && target === currentTarget) press();
  },
});

const muted: TextVariant[] = ['caption', 'small', 'over', 'tab'];

/** Chrome on Android scales text without a limit. Text that must not grow keeps its size. */
const NO_SIZE_ADJUST = { textSizeAdjust: '100%' } as object;

export function Text({ variant = 'body', color, center, style, ...rest }: TextProps) {
  const colors = useColors();
  const accessibilityRole = rest.role ?? rest.accessibilityRole;
  const isHeading = accessibilityRole ? /^head/.test(accessibilityRole) : variant in HEADING_LEVELS;
  const role = color ?? (muted.includes(variant) ? 'muted' : 'text');
  return (
    <NativeText
      maxFontSizeMultiplier={TEXT_STYLES[variant].fontSize < 18 ? MAX_FONT_SCALE : MAX_TITLE_FONT_SCALE}
      accessibilityRole={isHeading ? 'header' : undefined}
      // `aria-level` exists only in browsers.
      {...(isHeading && ({ 'aria-level': HEADING_LEVELS[variant] ?? 2 } as object))}
      {...(rest.onPress && pressOnEnter(rest.onPress as () => void))}
      {...rest}
      style={[
        styles.family,
        styles[variant],
        { color: role in colors ? (colors[role as keyof Colors] as string) : role },
        center && { textAlign: 'center' },
        Number(rest.maxFontSizeMultiplier) <= MAX_LIST_FONT_SCALE && NO_SIZE_ADJUST,
        style,
      ]}
    />
  );
}

const styles = StyleSheet.create({
  family: { fontFamily: FONT_FAMILY },
  ...(TEXT_STYLES as unknown as Record<TextVariant, TextStyle>),
});
