import { View } from 'react-native';
import { GUTTER } from '../../theme';
import { Skeleton } from '../../ui/Skeleton';

export function ScoutSkeleton() {
  return (
    <View style={{ gap: 12, paddingHorizontal: GUTTER, paddingTop: 8 }}>
      {[0, 1, 2, 3].map((row) => (
        <Skeleton key={row} height={72} radius={14} />
      ))}
    </View>
  );
}
