/*
 * Offers to open the camera and, if an earlier attempt failed, says what the user can do about it.
 * The parent owns the error and the opening; this component only maps the error's name to a hint
 * and reports the press.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { Text } from '../../ui/Text';
import { useListBottomPadding } from '../../ui/useListBottomPadding';
import { InactiveScanFrame } from './ScanFrame';

/**
 * Keys are `Error.name` values. In browsers `navigator.mediaDevices` is undefined on an insecure
 * page, so calling `getUserMedia` on it throws a TypeError, hence the https hint.
 */
const HINT_BY_ERROR: Record<string, string> = {
  NotAllowedError: 'Allow the camera for this app in your settings, then open it again.',
  NotFoundError: 'This device has no camera.',
  TypeError: 'The camera needs a secure connection (https).',
  AsyncRequireError: 'The scanner could not be loaded. Check your connection.',
};
const DEFAULT_HINT = 'Another app may be using it.';

/** Shown before the camera starts and when it fails. */
export function CameraStartPrompt({ error, onOpen }: { error: Error | null; onOpen: () => void }) {
  const colors = useColors();
  // Both states share the footer, so the button also serves as the retry. Keep
  // `useListBottomPadding` out of the condition, because hooks must run in the same order on each
  // render.
  return (
    <View style={styles.area}>
      {error ? (
        <ScrollView contentContainerStyle={styles.fault}>
          <EmptyState
            icon="camera-off"
            title="Camera Unavailable"
            message={`${HINT_BY_ERROR[error.name] ?? DEFAULT_HINT} Use the manual check-in tab to search by @username.`}
          />
        </ScrollView>
      ) : (
        <InactiveScanFrame />
      )}
      <View style={[styles.foot, { backgroundColor: colors.surface }, useListBottomPadding()]}>
        <Text variant="caption" center>
          Scan the QR code on a guest's ticket (Dav Orozo app → Rera Vode → Tickets)
        </Text>
        <Button wide icon="camera" label="Open Camera Scanner" onPress={onOpen} />
      </View>
    </View>
  );
}

/**
 * The grown content container centres a short message without stopping a long one from scrolling.
 */
const styles = StyleSheet.create({
  area: { flex: 1 },
  fault: { flexGrow: 1, justifyContent: 'center' },
  foot: { gap: SPACING.md, paddingHorizontal: SPACING.lg, paddingTop: SPACING.md },
});
