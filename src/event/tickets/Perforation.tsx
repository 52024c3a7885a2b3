import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';

const DASHES = Array.from({ length: 18 }, (_, at) => at);

/** Where the stub of a ticket tears off. The notches show the ground on which the ticket lies. */
export function Perforation({ ground }: { ground: string }) {
  const roles = useRoles();
  const notch = [styles.notch, { backgroundColor: ground }];
  return (
    <View style={styles.row}>
      <View style={[notch, styles.start]} />
      {DASHES.map((at) => (
        <View key={at} style={[styles.dash, { backgroundColor: roles.fillStrong }]} />
      ))}
      <View style={[notch, styles.end]} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    height: 22,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 18,
  },
  notch: { position: 'absolute', top: 0, width: 22, height: 22, borderRadius: 11 },
  start: { left: -11 },
  end: { right: -11 },
  dash: { width: 8, height: 2, borderRadius: 1 },
});
