import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

interface Props {
  title: string;
  /** Something is chosen. */
  isActive: boolean;
  onClear: () => void;
}

/** What the filters are for, and the way back to none. */
export const FiltersHeader = ({ title, isActive, onClear }: Props) => (
  <View style={styles.head}>
    <Text variant="row" style={styles.title}>
      {title}
    </Text>
    {isActive && <Button kind="ghost" label="Clear All" onPress={onClear} />}
  </View>
);

const styles = StyleSheet.create({
  head: { minHeight: 44, marginBottom: -12, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flex: 1 },
});
