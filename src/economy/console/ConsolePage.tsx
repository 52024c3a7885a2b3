/*
 * Draws a themed dialog over the whole window, with a title bar, a close button and the caller's
 * content. `ConsolePage` sets up the portal, the theme and closing by the back action, and
 * `ConsoleFrame` draws the page inside them. The back action, the accessibility escape gesture and
 * the button all end in the same `onClose`, and the parent closes the page by no longer rendering
 * it.
 */
import { type ReactNode, use, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, SPACING, useColors } from '../../theme';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { IconButton } from '../../ui/IconButton';
import { useBackClose } from '../../ui/overlay/backStack';
import { LayerOpenContext } from '../../ui/overlay/LayerOpenContext';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { useDialogFocus } from '../../ui/overlay/useDialogFocus';
import { Text } from '../../ui/Text';
import { ConsoleTheme } from './ConsoleTheme';

interface Props {
  onClose: () => void;
  children: ReactNode;
}

/** Full-window page that also covers the sidebar. */
export function ConsolePage(props: Props) {
  useBackClose(true, props.onClose);
  return (
    <OverlayPortal covers>
      <ConsoleTheme>
        <ConsoleFrame {...props} />
      </ConsoleTheme>
    </OverlayPortal>
  );
}

/**
 * A component of its own because its hooks must run below the portal and the theme. Called in
 * `ConsolePage`, `useColors` and `LayerOpenContext` would read the values from outside them.
 */
function ConsoleFrame({ onClose, children }: Props) {
  const colors = useColors();
  // The page fills the window up to its top edge, so the top inset is added as padding to keep the
  // title bar clear of the status bar or a notch.
  const insets = useSafeAreaInsets();
  const page = useRef<ViewInstance>(null);
  // Works on the outer view, whose `tabIndex` of -1 lets code focus it without adding it to the
  // tab order.
  useDialogFocus(page, use(LayerOpenContext));
  return (
    <View
      ref={page}
      role="dialog"
      aria-modal
      aria-label="God View"
      accessibilityViewIsModal
      onAccessibilityEscape={onClose}
      tabIndex={-1}
      style={[StyleSheet.absoluteFill, { backgroundColor: colors.background, paddingTop: insets.top }]}
    >
      <View style={[styles.head, { borderBottomColor: colors.line }]}>
        <View style={styles.titles}>
          <Text variant="sheetTitle" color="primaryInk">
            SUPREME GOD VIEW
          </Text>
          <Text variant="over">PHD-LEVEL SAI NEURAL MESH ACTIVE</Text>
        </View>
        <IconButton kind="framed" icon="shield" label="Close" color={colors.primary} onPress={onClose} />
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
