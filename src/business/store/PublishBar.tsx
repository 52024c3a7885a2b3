import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { MessageBox } from '../../shell/session/MessageBox';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

interface PublishBarProps {
  /** What strangers see now. */
  standing: string;
  error: string;
  isPublishing: boolean;
  publish: () => void;
}

/** Opens the page to everybody; above it stands what they see. */
export function PublishBar({ standing, error, isPublishing, publish }: PublishBarProps) {
  const roles = useRoles();
  const { bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.bar, { borderColor: roles.line, paddingBottom: Math.max(bottom, GUTTER) }]}>
      {error ? (
        <MessageBox error={error} />
      ) : (
        <Text variant="caption" center>
          {standing}
        </Text>
      )}
      <Button icon="upload-cloud" label="PUBLISH" busy={isPublishing} onPress={publish} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: SPACING.sm, borderTopWidth: 1, paddingHorizontal: GUTTER, paddingTop: 10 },
});
