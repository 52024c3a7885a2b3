import { StyleSheet } from 'react-native';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { Sheet } from '../../ui/overlay/Sheet';
import { Decrees } from './Decrees';
import { Mint } from './Mint';

/** Where people of high standing decide about the app's economy. */
export default function RoyalCouncilPage({ onClose }: DoorProps<'council'>) {
  const { user } = useAuth();
  return (
    <Sheet kind="full" title="Royal Council" onClose={onClose}>
      <Column style={styles.page}>
        <Mint />
        {user && <Decrees userId={user.id} />}
      </Column>
    </Sheet>
  );
}

const styles = StyleSheet.create({ page: { gap: GUTTER, paddingTop: SPACING.sm } });
