import { StyleSheet } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { Sheet } from '../../ui/overlay/Sheet';
import { DecreeList } from './DecreeList';
import { MintPanel } from './MintPanel';

/** Page on which users with a high score vote on the app's economy. */
export default function RoyalCouncilPage({ onClose }: ScreenProps<'council'>) {
  const { user } = useAuth();
  return (
    <Sheet kind="full" title="Royal Council" onClose={onClose}>
      <Column style={styles.page}>
        <MintPanel />
        {user && <DecreeList userId={user.id} />}
      </Column>
    </Sheet>
  );
}

const styles = StyleSheet.create({ page: { gap: GUTTER, paddingTop: SPACING.sm } });
