import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Text } from '../../ui/Text';

interface Props {
  /** Number of events and their area. */
  caption: readonly string[];
  actions: ReactNode;
  onBack: () => void;
}

export const ScoutHeader = ({ caption: [count, description], actions, onBack }: Props) => (
  <ScreenHeader
    title="The Scout"
    caption={
      <Text variant="small" color="muted" role="status">
        {!!count && (
          <Text variant="small" color="text" style={styles.count}>
            {count}{' '}
          </Text>
        )}
        {description}
      </Text>
    }
    actions={<View style={styles.actions}>{actions}</View>}
    onBack={onBack}
  />
);

const styles = StyleSheet.create({
  count: { fontWeight: '800' },
  // Aligns the round buttons with the edge of the page.
  actions: { marginRight: 12 },
});
