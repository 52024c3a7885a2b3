/*
 * Shows the publish button at the bottom of the editor, under either the page's visibility or the
 * latest error. Its state and the publish action come in as props.
 */
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { MessageBox } from '../../shell/session/MessageBox';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';

interface PublishBarProps {
  /** Current visibility of the page, as a text. */
  visibilityText: string;
  /**
   * An empty string means no error; any other text takes the place of the visibility line.
   */
  error: string;
  isPublishing: boolean;
  publish: () => void;
}

/** Publishes the page and shows its current visibility. */
export function PublishBar({ visibilityText, error, isPublishing, publish }: PublishBarProps) {
  const colors = useColors();
  // The padding is the larger of this inset and GUTTER, not their sum, so an inset of 0 still
  // leaves GUTTER below the button.
  const { bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.bar, { borderColor: colors.line, paddingBottom: Math.max(bottom, GUTTER) }]}>
      {error ? (
        <MessageBox error={error} />
      ) : (
        <Text variant="caption" center>
          {visibilityText}
        </Text>
      )}
      <Button icon="upload-cloud" label="PUBLISH" busy={isPublishing} onPress={publish} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: SPACING.sm, borderTopWidth: 1, paddingHorizontal: GUTTER, paddingTop: 10 },
});
