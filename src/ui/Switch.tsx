import { View } from 'react-native';
import { alpha, useRoles } from '../theme';
import { MotionView } from './motion/MotionView';
import { useGlide } from './motion/useGlide';

/** The drawn part of a switch; the row around it is the control. */
export function Switch({ value }: { value: boolean }) {
  const roles = useRoles();
  const moved = useGlide(value ? 20 : 0);
  return (
    <View
      style={{
        width: 50,
        height: 30,
        borderRadius: 15,
        padding: 3,
        backgroundColor: value ? alpha(roles.primary, 0.5) : roles.fillStrong,
      }}
    >
      <MotionView
        style={[
          { width: 24, height: 24, borderRadius: 12, backgroundColor: value ? roles.primary : roles.muted },
          moved,
        ]}
      />
    </View>
  );
}
