/*
 * Draws a track and a round thumb whose position and colours follow `value`. It keeps no state and
 * handles no press, so the caller decides what it shows.
 */
import { View } from 'react-native';
import { alpha, useColors } from '../theme';
import { MotionView } from './motion/MotionView';
import { useOffsetStyle } from './motion/useOffsetStyle';

/** The visual part of a switch. The surrounding row is the accessible control. */
export function Switch({ value }: { value: boolean }) {
  const colors = useColors();
  // Travel is 50 - 2 * 3 padding - 24 thumb = 20.
  const offsetStyle = useOffsetStyle(value ? 20 : 0);
  return (
    <View
      style={{
        width: 50,
        height: 30,
        borderRadius: 15,
        padding: 3,
        backgroundColor: value ? alpha(colors.primary, 0.5) : colors.fillStrong,
      }}
    >
      <MotionView
        style={[
          { width: 24, height: 24, borderRadius: 12, backgroundColor: value ? colors.primary : colors.muted },
          offsetStyle,
        ]}
      />
    </View>
  );
}
