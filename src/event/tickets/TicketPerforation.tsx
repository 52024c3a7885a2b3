import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';

const DASH_INDEXES = Array.from({ length: 18 }, (_, index) => index);
const NOTCH_SIZE = 22;

type TicketPerforationProps = {
  /** Background color behind the ticket, visible through the notches. */
  background: string;
  /** Color of the ticket's border, which follows the notches. */
  edge?: string;
};

/** Draws the tear-off line of a ticket. */
export function TicketPerforation({ background, edge }: TicketPerforationProps) {
  const colors = useColors();
  const border = edge ? 1 : 0;
  const holeStyle = [styles.hole, { backgroundColor: background, borderWidth: border, borderColor: edge }];
  return (
    <View style={styles.row}>
      <View style={[styles.notch, { left: -border }]}>
        <View style={[holeStyle, { right: 0 }]} />
      </View>
      {DASH_INDEXES.map((index) => (
        <View key={index} style={[styles.dash, { backgroundColor: colors.fillStrong }]} />
      ))}
      <View style={[styles.notch, { right: -border }]}>
        <View style={[holeStyle, { left: 0 }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    height: NOTCH_SIZE,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 18,
  },
  // Clips a circle to its inner half.
  notch: { position: 'absolute', top: 0, width: NOTCH_SIZE / 2, height: NOTCH_SIZE, overflow: 'hidden' },
  hole: { position: 'absolute', width: NOTCH_SIZE, height: NOTCH_SIZE, borderRadius: NOTCH_SIZE / 2 },
  dash: { width: 8, height: 2, borderRadius: 1 },
});
