import { StyleSheet, View } from 'react-native';
import { over, useRoles } from '../../theme';
import { AvatarStack as Faces } from '../../ui/AvatarStack';
import { Text } from '../../ui/Text';
import { crowd } from './cardText';

export const PALETTE = ['#0891b2', '#7c3aed', '#dc2626', '#059669', '#d97706', '#db2777'];
const PEOPLE = PALETTE.slice(0, 3).map((color) => ({ id: color, name: 'V', color }));

/** Circles for a number of people nobody has named. */
export function AvatarStack({ count, size = 20 }: { count: number; size?: number }) {
  const roles = useRoles();
  const { circles, more } = crowd(count);
  if (!circles) return null;
  return (
    <View style={styles.row} aria-hidden>
      <Faces people={PEOPLE.slice(0, circles)} size={size} ground={roles.surface} />
      {more > 0 && (
        <View style={[styles.more, { minHeight: size, backgroundColor: over(roles.fill, roles.surface) }]}>
          <Text variant="over" color="text" style={styles.number}>
            +{more}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  more: {
    justifyContent: 'center',
    borderRadius: 10,
    marginLeft: -6,
    paddingLeft: 8,
    paddingRight: 7,
    zIndex: -1,
  },
  number: { letterSpacing: 0, fontVariant: ['tabular-nums'] },
});
