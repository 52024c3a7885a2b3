import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';

const DASHES = Array.from({ length: 18 }, (_, at) => at);
const NOTCH = 22;

type PerforationProps = {
  /** On what the ticket lies: it shows through the notches. */
  ground: string;
  /** The border of the ticket, which follows the notches. */
  edge?: string;
};

/** Where the stub of a ticket tears off. */
export function Perforation({ ground, edge }: PerforationProps) {
  const roles = useRoles();
  const border = edge ? 1 : 0;
  const hole = [styles.hole, { backgroundColor: ground, borderWidth: border, borderColor: edge }];
  return (
    <View style={styles.row}>
      <View style={[styles.notch, { left: -border }]}>
        <View style={[hole, { right: 0 }]} />
      </View>
      {DASHES.map((at) => (
        <View key={at} style={[styles.dash, { backgroundColor: roles.fillStrong }]} />
      ))}
      <View style={[styles.notch, { right: -border }]}>
        <View style={[hole, { left: 0 }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    height: NOTCH,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 18,
  },
  // Half of a round hole; the other half lies beyond the edge of the ticket.
  notch: { position: 'absolute', top: 0, width: NOTCH / 2, height: NOTCH, overflow: 'hidden' },
  hole: { position: 'absolute', width: NOTCH, height: NOTCH, borderRadius: NOTCH / 2 },
  dash: { width: 8, height: 2, borderRadius: 1 },
});
