import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { alpha, on, over, SIGNAL } from '../../theme';
import type { CheckInVerdict } from './verdict';

/** Told apart by their shape also, for whoever doesn't tell red from green. */
const SIGNS = {
  in: { color: SIGNAL.success, line: SIGNAL.success, path: 'M46 82 L73 109 L122 60' },
  out: { color: SIGNAL.dangerSolid, line: SIGNAL.danger, path: 'M58 58 L110 110 M110 58 L58 110' },
  open: { color: SIGNAL.warning, line: SIGNAL.warning, path: 'M84 46 L84 92 M84 120 L84 120.1' },
};

/** The same in every theme: a ground of its own colour would change the verdict's. */
const NIGHT = '#12181b';

const signOf = ({ ok, isOpen }: CheckInVerdict) => SIGNS[isOpen ? 'open' : ok ? 'in' : 'out'];

/** What the verdict stands on. */
export function verdictColors(verdict: CheckInVerdict) {
  const { color, line } = signOf(verdict);
  return { color, line, ground: over(alpha(line, 0.17), NIGHT) };
}

export function VerdictSign({ verdict, size }: { verdict: CheckInVerdict; size: number }) {
  const { color, path } = signOf(verdict);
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
