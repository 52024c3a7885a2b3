import {
  Text as NativeText,
  type TextProps as NativeTextProps,
  StyleSheet,
  type TextStyle,
} from 'react-native';
import { LIST_TEXT_GROWTH, type Roles, TEXT_GROWTH, TITLE_GROWTH, TYPE, useRoles } from '../theme';
import { FAMILY } from '../theme/family';

type TextVariant = keyof typeof TYPE;

/** Roles that read as text on every ground. */
type TextRole = 'text' | 'muted' | 'primaryInk' | 'accent' | 'onPrimary';

export type TextProps = NativeTextProps & {
  variant?: TextVariant;
  /** A role, or a colour that has gone through `ink`, `softInk` or `on`. */
  color?: TextRole | (string & {});
  center?: boolean;
};

/** Headings, and how deep they stand. What is called one besides stands second. */
const LEVEL: Partial<Record<TextVariant, number>> = { display: 1, title: 1, sheetTitle: 2, heading: 2 };

/** Words that can be pressed are pressed by the Enter key too: other than buttons, they don't hear it by themselves. */
const pressedByEnter = (press: () => void) => ({
  onKeyDown: ({ key, target, currentTarget }: KeyboardEvent) => {
    if (key === 'Enter' && target === currentTarget) press();
  },
});

const muted: TextVariant[] = ['caption', 'small', 'over', 'tab'];

/** Chrome on Android has no limit for large text: what may hardly grow keeps its size. */
const FIXED_SIZE = { textSizeAdjust: '100%' } as object;

export function Text({ variant = 'body', color, center, style, ...rest }: TextProps) {
  const roles = useRoles();
  const named = rest.role ?? rest.accessibilityRole;
  const isHeading = named ? /^head/.test(named) : variant in LEVEL;
  const role = color ?? (muted.includes(variant) ? 'muted' : 'text');
  return (
    <NativeText
      maxFontSizeMultiplier={TYPE[variant].fontSize < 18 ? TEXT_GROWTH : TITLE_GROWTH}
      accessibilityRole={isHeading ? 'header' : undefined}
      // Known to browsers alone.
      {...(isHeading && ({ 'aria-level': LEVEL[variant] ?? 2 } as object))}
      {...(rest.onPress && pressedByEnter(rest.onPress as () => void))}
      {...rest}
      style={[
        styles.family,
        styles[variant],
        { color: role in roles ? (roles[role as keyof Roles] as string) : role },
        center && { textAlign: 'center' },
        Number(rest.maxFontSizeMultiplier) <= LIST_TEXT_GROWTH && FIXED_SIZE,
        style,
      ]}
    />
  );
}

const styles = StyleSheet.create({
  family: { fontFamily: FAMILY },
  ...(TYPE as unknown as Record<TextVariant, TextStyle>),
});
