import { StyleSheet, View } from 'react-native';
import { Skeleton } from '../../ui/Skeleton';

export function EchoSkeleton() {
  return (
    <View style={styles.echoes}>
      {[0, 1, 2].map((row) => (
        <View key={row} style={styles.echo}>
          <Skeleton width={36} height={36} radius={18} />
          <View style={styles.words}>
            <Skeleton width="40%" height={12} />
            <Skeleton width="90%" height={12} />
            <Skeleton width="70%" height={12} />
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  echoes: { gap: 20, paddingBottom: 12 },
  echo: { flexDirection: 'row', gap: 10 },
  words: { flex: 1, gap: 8 },
});
