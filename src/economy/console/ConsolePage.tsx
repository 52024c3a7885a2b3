import { type ReactNode, use, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { IconButton } from '../../ui/IconButton';
import { useBackClose } from '../../ui/overlay/backStack';
import { Layered } from '../../ui/overlay/Layered';
import { LayerOpen } from '../../ui/overlay/LayerOpen';
import { useOpenFocus } from '../../ui/overlay/useOpenFocus';
import { Text } from '../../ui/Text';
import { ConsoleTheme } from './ConsoleTheme';

interface Props {
  onClose: () => void;
  children: ReactNode;
}

/** Takes the whole window, the sidebar too: whoever moderates sees nothing else. */
export function ConsolePage(props: Props) {
  useBackClose(true, props.onClose);
  return (
    <Layered covers>
      <ConsoleTheme>
        <Frame {...props} />
      </ConsoleTheme>
    </Layered>
  );
}

function Frame({ onClose, children }: Props) {
  const roles = useRoles();
  const insets = useSafeAreaInsets();
  const page = useRef<ViewInstance>(null);
  useOpenFocus(page, use(LayerOpen));
  return (
    <View
      ref={page}
      role="dialog"
      aria-modal
      aria-label="God View"
      accessibilityViewIsModal
      onAccessibilityEscape={onClose}
      tabIndex={-1}
      style={[StyleSheet.absoluteFill, { backgroundColor: roles.background, paddingTop: insets.top }]}
    >
      <View style={[styles.head, { borderBottomColor: roles.line }]}>
        <View style={styles.titles}>
          <Text variant="sheetTitle" color="primaryInk">
            SUPREME GOD VIEW
          </Text>
          <Text variant="over">PHD-LEVEL SAI NEURAL MESH ACTIVE</Text>
        </View>
        <IconButton kind="framed" icon="shield" label="Close" color={roles.primary} onPress={onClose} />
      </View>
      <ErrorBoundary label="God View">{children}</ErrorBoundary>
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: GUTTER,
    paddingVertical: SPACING.sm,
    borderBottomWidth: 1,
  },
  titles: { flex: 1, minWidth: 0 },
});
