/*
 * Turns a verdict into its colors and its sign on a filled circle. Both exports look the verdict
 * up through verdictIconOf, so the card's tint and the icon can't disagree.
 */
import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { alpha, blendOver, on, SIGNAL_COLORS } from '../../theme';
import type { CheckInVerdict } from './verdict';

/** Different shapes, so that color-blind users can tell the results apart. */
const VERDICT_ICONS = {
  in: { color: SIGNAL_COLORS.success, line: SIGNAL_COLORS.success, path: 'M46 82 L73 109 L122 60' },
  out: {
    color: SIGNAL_COLORS.dangerSolid,
    line: SIGNAL_COLORS.danger,
    path: 'M58 58 L110 110 M110 58 L58 110',
  },
  open: {
    color: SIGNAL_COLORS.warning,
    line: SIGNAL_COLORS.warning,
    path: 'M84 46 L84 92 M84 120 L84 120.1',
  },
};

/** Same background in every theme, because a themed one would change the result's color. */
const CARD_BACKGROUND = '#12181b';

/**
 * isOpen is tested first: the offline verdict also has ok false and would otherwise get the cross
 * of a refusal.
 */
const verdictIconOf = ({ ok, isOpen }: CheckInVerdict) => VERDICT_ICONS[isOpen ? 'open' : ok ? 'in' : 'out'];

export function verdictColorsOf(verdict: CheckInVerdict) {
  const { color, line: border } = verdictIconOf(verdict);
  return { color, border, background: blendOver(alpha(border, 0.17), CARD_BACKGROUND) };
}

/**
 * The paths are drawn for a 168 box and scale with size: at 52 the stroke of 17 becomes about 5.
 * Hidden from screen readers, as the message says the same in words.
 */
export function VerdictIcon({ verdict, size }: { verdict: CheckInVerdict; size: number }) {
  const { color, path } = verdictIconOf(verdict);
  return (
    <View aria-hidden style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: color }}>
      <Svg width={size} height={size} viewBox="0 0 168 168">
        <Path
          d={path}
          stroke={on(color)}
          strokeWidth={17}
          strokeLinecap="round"
          strokeLinejoin="round"
          fill="none"
        />
      </Svg>
    </View>
  );
}
