import { ScrollView, StyleSheet } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { Text } from '../../ui/Text';

/** By the fault's name, what can be done about it. */
const REASONS: Record<string, string> = {
  NotAllowedError: 'Allow the camera for this app in your settings, then open it again.',
  NotFoundError: 'This device has no camera.',
  TypeError: 'The camera needs a secure connection (https).',
  AsyncRequireError: 'The scanner could not be loaded. Check your connection.',
};
const OTHER = 'Another app may be using it.';

/** Before the camera runs, and when it can't. */
export function CameraLaunch({ fault, onOpen }: { fault: Error | null; onOpen: () => void }) {
  return (
    <ScrollView contentContainerStyle={styles.area}>
      {fault && (
        <EmptyState
          icon="camera-off"
          title="Camera Unavailable"
          message={`${REASONS[fault.name] ?? OTHER} Use the manual check-in tab to search by @username.`}
          style={styles.fault}
        />
      )}
      <Button icon="camera" label="Open Camera Scanner" onPress={onOpen} />
      <Text variant="cardBody" color="muted" center style={styles.info}>
        Scan the QR code on a guest's ticket (Dav Orozo app → Tickets tab)
      </Text>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  area: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
    padding: SPACING.lg,
    paddingTop: 80,
  },
  fault: { paddingVertical: 0 },
  info: { maxWidth: 300 },
});
