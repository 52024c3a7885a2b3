/*
 * Fills the scanner's place while no camera is running, with an empty frame or, after a fault, an
 * explanation. The fault's name selects the advice, and the button below hands control back
 * through `onOpen`.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { Text } from '../../ui/Text';
import { useListEnd } from '../../ui/useListEnd';
import { EmptyFrame } from './ScanFrame';

/** By the fault's name, what can be done about it. */
const REASONS: Record<string, string> = {
  NotAllowedError: 'Allow the camera for this app in your settings, then open it again.',
  NotFoundError: 'This device has no camera.',
  TypeError: 'The camera needs a secure connection (https).',
  AsyncRequireError: 'The scanner could not be loaded. Check your connection.',
};
/**
 * Used for fault names without an entry above. The pointer to manual check-in follows either way.
 */
const OTHER = 'Another app may be using it.';

/** Before the camera runs, and when it can't. */
export function CameraLaunch({ fault, onOpen }: { fault: Error | null; onOpen: () => void }) {
  const roles = useRoles();
  // The footer stands outside the condition, so the camera can be tried again after a fault.
  // `useListEnd` is a hook called within it, so it must run on each render.
  return (
    <View style={styles.area}>
      {fault ? (
        <ScrollView contentContainerStyle={styles.fault}>
          <EmptyState
            icon="camera-off"
            title="Camera Unavailable"
            message={`${REASONS[fault.name] ?? OTHER} Use the manual check-in tab to search by @username.`}
          />
        </ScrollView>
      ) : (
        <EmptyFrame />
      )}
      <View style={[styles.foot, { backgroundColor: roles.surface }, useListEnd()]}>
        <Text variant="caption" center>
          Scan the QR code on a guest's ticket (Dav Orozo app → Profile → Tickets)
        </Text>
        <Button wide icon="camera" label="Open Camera Scanner" onPress={onOpen} />
      </View>
    </View>
  );
}

/**
 * `flexGrow` lets short content fill the height and be centred, while taller content can still
 * scroll.
 */
const styles = StyleSheet.create({
  area: { flex: 1 },
  fault: { flexGrow: 1, justifyContent: 'center' },
  foot: { gap: SPACING.md, paddingHorizontal: SPACING.lg, paddingTop: SPACING.md },
});
