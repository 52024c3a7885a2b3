/*
 * Draws the frame around a sheet's content: backdrop, surface, drag area, header, scrolling body
 * and footer. The kind and the window first decide between three shapes: a page, a centred card or
 * a sheet at the bottom edge. That choice then drives the motion, size, padding and accessibility
 * of one shared tree. Whether the layer is still open comes from the overlay host through context,
 * while closing goes out through `onClose`, so the frame never removes itself.
 */
import { type ReactNode, use, useEffect, useRef } from 'react';
import {
  KeyboardAvoidingView,
  Pressable,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useKeepFieldVisible } from '../../device/keyboard';
import { COLUMN_WIDTH, GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { ErrorBoundary } from '../ErrorBoundary';
import { MotionView } from '../motion/MotionView';
import { ScreenHeader } from '../ScreenHeader';
import { ToastObstacle } from '../toast/ToastObstacle';
import { useWindow } from '../useWindow';
import { DragToCloseArea } from './DragToCloseArea';
import { LayerOpenContext } from './LayerOpenContext';
import { usePanelWidth, useSidebarWidth } from './reservedWidth';
import type { SheetProps } from './Sheet';
import { SheetHeader } from './SheetHeader';
import { useDialogFocus } from './useDialogFocus';
import { useLayerMotion } from './useLayerMotion';

/** Lower edge of the close button in sheets whose content includes the header. */
const CLOSE_BUTTON_BOTTOM = 72;

export function SheetFrame({
  onClose,
  kind = 'bottom',
  title,
  caption,
  label,
  actions,
  header,
  footer,
  maxHeight = 0.94,
  step,
  scroll = true,
  padded = true,
  width,
  isAboveKeyboard,
  closeButton = true,
  closeOnBackdrop = true,
  children,
}: SheetProps) {
  const colors = useColors();
  const window = useWindow();
  const insets = useSafeAreaInsets();
  const sidebar = useSidebarWidth();
  const panel = usePanelWidth();
  // Turns false when the host marks the layer as leaving. The host keeps the layer mounted for
  // another 250 ms (220 + 30), which is the time the exit motion has.
  const open = use(LayerOpenContext);
  const view = useRef<ViewInstance>(null);
  useDialogFocus(view, open);
  const scroller = useRef<ScrollViewInstance>(null);
  // These props and the `scroller` ref belong on the same ScrollView. With `scroll` false neither
  // is attached, so `scroller.current` stays null and the content handles its own scrolling.
  const fieldProps = useKeepFieldVisible(scroller);
  // Keep the scroll position when the sheet is shown again after being suspended.
  const shownStep = useRef(step);
  // The ref holds the last step this effect saw. Going from step 1 to 2 finds 1 in the ref, jumps
  // to the top and stores 2; the first run, or a rerun with the same step, finds them equal and
  // leaves the position alone.
  useEffect(() => {
    if (shownStep.current !== step) scroller.current?.scrollTo({ y: 0, animated: false });
    shownStep.current = step;
  }, [step]);

  // Pages fill the height and have no backdrop, handle or drag to close. A `panel` counts as a
  // page at every width, and becomes a side panel only in wide windows. `isCard` excludes pages,
  // so what is neither page nor card is a sheet at the bottom edge.
  const isPage = kind === 'full' || kind === 'panel';
  const isSidePanel = kind === 'panel' && window.isWide;
  const isCard = !isPage && (kind === 'dialog' || window.hasSheetCards);
  // A `bottom` sheet shown as a card has to move like a dialog, so both pass `card`. A side panel
  // passes its own column width, since it doesn't span the window.
  const {
    backdrop: backdropStyle,
    body: bodyStyle,
    dragged,
  } = useLayerMotion(
    isCard ? 'card' : kind,
    open,
    window.height,
    isSidePanel ? COLUMN_WIDTH.sheet : window.width,
  );

  // Cards are capped at 0.88 even if `maxHeight` allows more. In a window 800 high with a top
  // inset of 40, the default 0.94 gives 714 for a bottom sheet (760 × 0.94) and 669 for a card
  // (760 × 0.88). A list that asks for 0.7 gets 532 in both.
  const maxSheetHeight = Math.round(
    (window.height - (isPage ? 0 : insets.top)) * (isCard ? Math.min(maxHeight, 0.88) : maxHeight),
  );
  // A scrolling sheet grows with its content up to the maximum. Without `scroll` the height is
  // fixed instead, because the body is then a flex child that needs a definite height to fill.
  // Cards repeat the top inset as bottom margin, which keeps them centred, and leave 16 points
  // free at each side: a width of 326 in a window of 320 becomes 288. A page with a null header
  // gets no top inset, so its content has to deal with the status bar.
  const size: ViewStyle = isPage
    ? {
        flex: 1,
        backgroundColor: isSidePanel ? colors.surface : colors.background,
        paddingTop: header === null ? 0 : insets.top,
      }
    : {
        backgroundColor: colors.surface,
        borderColor: colors.edge,
        borderTopColor: colors.edgeTop,
        maxHeight: maxSheetHeight,
        height: scroll ? undefined : maxSheetHeight,
        // Limits the sheet to the space between the status bar and the keyboard.
        flexShrink: 1,
        marginTop: insets.top,
        ...(isCard
          ? {
              marginBottom: insets.top,
              width: Math.min(
                width ?? (kind === 'dialog' ? COLUMN_WIDTH.dialog : COLUMN_WIDTH.sheet),
                window.width - 32,
              ),
            }
          : undefined),
      };
  // Header, body and footer of a full page share this style, so that their edges line up when the
  // window is wider than the column.
  const column: ViewStyle | undefined =
    kind === 'full'
      ? { width: '100%', maxWidth: width ?? COLUMN_WIDTH.feed, alignSelf: 'center' }
      : undefined;
  // The footer uses the gutter directly, so it stays indented even when `padded` is false and the
  // body reaches the edges.
  const gutter = isPage ? GUTTER : SPACING.lg;
  const inner = padded && { paddingHorizontal: gutter };
  // Cards don't reach the system navigation bar, so they need no extra padding.
  const bottomPadding = isCard ? SPACING.lg : Math.max(insets.bottom + SPACING.xs, SPACING.lg);

  // Keep the sheet's header if its content crashes, so that it can still be closed. Pages without a header
  // get one.
  const withHeader = (fallback: ReactNode) => (
    <View style={{ paddingTop: insets.top }}>
      <ScreenHeader title="" onBack={onClose} />
      {fallback}
    </View>
  );
  // Only a null header needs the fallback header. Any other header is rendered outside this
  // boundary and survives a crash of the children.
  const content = (
    <ErrorBoundary label={title ?? label} wrapContent={isPage && header === null ? withHeader : undefined}>
      {children}
    </ErrorBoundary>
  );

  // The order matters: the backdrop comes first, so that it lies below the surface, and `box-none`
  // lets touches beside a page reach the layers underneath. An unset `isAboveKeyboard` disables
  // keyboard avoidance for panels only; an explicit false turns it on for them as well. Where a
  // full page ends at a panel, a panel width of 400 gives a right edge of 399, and the lower bound
  // of 0 prevents -1 when there is no panel. The bottom padding goes to the footer if there is
  // one, otherwise to the scrolling content.
  return (
    <KeyboardAvoidingView
      behavior="padding"
      // On small phones, let the keyboard cover the footer's padding for the system navigation bar.
      keyboardVerticalOffset={footer && window.isLow && !isCard ? SPACING.md - bottomPadding : 0}
      enabled={!(isAboveKeyboard ?? kind === 'panel')}
      pointerEvents="box-none"
      style={[
        styles.fill,
        isCard ? styles.centre : styles.bottom,
        isCard && { paddingRight: panel },
        isSidePanel && {
          left: 'auto',
          width: COLUMN_WIDTH.sheet,
          borderLeftWidth: 1,
          borderLeftColor: colors.edge,
        },
        // Overlap by one pixel, because the panel's border is translucent.
        kind === 'full' && window.isWide && { left: sidebar, right: Math.max(0, panel - 1) },
      ]}
    >
      {!isPage && (
        <MotionView style={[StyleSheet.absoluteFill, { backgroundColor: colors.backdrop }, backdropStyle]}>
          <Pressable
            style={styles.flex}
            onPress={closeOnBackdrop ? onClose : undefined}
            accessible={false}
            tabIndex={-1}
            aria-hidden
            testID="backdrop"
          />
        </MotionView>
      )}
      <MotionView
        ref={view}
        role="dialog"
        aria-modal={!(isPage && window.isWide)}
        aria-label={label ?? title}
        accessibilityViewIsModal
        onAccessibilityEscape={onClose}
        tabIndex={-1}
        style={[isPage ? styles.flex : isCard ? styles.card : styles.sheet, size, bodyStyle]}
      >
        <DragToCloseArea
          isEnabled={!isPage && !isCard}
          dragged={dragged}
          onClose={onClose}
          style={header === null && !isPage && !isCard && styles.grip}
        >
          {!isPage && !isCard && <View style={[styles.handle, { backgroundColor: colors.fillStrong }]} />}
          {header === undefined ? (
            <SheetHeader {...{ title, caption, actions, closeButton, onClose, column }} isPage={isPage} />
          ) : (
            header
          )}
          {!isPage && <ToastObstacle height={header === null ? CLOSE_BUTTON_BOTTOM : undefined} />}
        </DragToCloseArea>
        {scroll ? (
          <ScrollView
            ref={scroller}
            {...fieldProps}
            style={isPage ? styles.flex : styles.shrink}
            contentContainerStyle={[column, inner, { paddingBottom: footer ? SPACING.lg : bottomPadding }]}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="interactive"
          >
            {content}
          </ScrollView>
        ) : (
          <View style={[styles.flex, column, inner]}>{content}</View>
        )}
        {footer && (
          <View
            style={[
              styles.footer,
              column,
              { borderTopColor: colors.line, paddingBottom: bottomPadding, paddingHorizontal: gutter },
            ]}
          >
            {footer}
          </View>
        )}
      </MotionView>
    </KeyboardAvoidingView>
  );
}

/**
 * `shrink` keeps a ScrollView as tall as its content until the sheet reaches its maximum height,
 * and only then makes it scroll. The handle is positioned absolutely and takes no room from the
 * header. With a null header, `grip` lays the drag area over the top 24 points of the content
 * instead of pushing it down. `overflow` clips the content to the rounded corners.
 */
const styles = StyleSheet.create({
  fill: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  flex: { flex: 1, minHeight: 0 },
  shrink: { flexGrow: 0, flexShrink: 1 },
  centre: { alignItems: 'center', justifyContent: 'center' },
  bottom: { justifyContent: 'flex-end' },
  sheet: {
    borderTopLeftRadius: RADIUS.modal,
    borderTopRightRadius: RADIUS.modal,
    borderTopWidth: 1,
    overflow: 'hidden',
  },
  card: { borderRadius: RADIUS.modal, borderWidth: 1, overflow: 'hidden' },
  handle: {
    position: 'absolute',
    zIndex: 1,
    top: 8,
    alignSelf: 'center',
    width: 36,
    height: 4,
    borderRadius: 2,
  },
  grip: { position: 'absolute', zIndex: 1, top: 0, left: 0, right: 0, height: 24 },
  footer: { borderTopWidth: 1, paddingTop: 14, gap: 12 },
});
