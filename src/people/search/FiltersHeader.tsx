import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

interface Props {
  title: string;
  /** A filter is active. */
  isActive: boolean;
  onClear: () => void;
}

/** Title of the filters and a button that clears them. */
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
