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
import { useFieldInSight } from '../../device/keyboard';
import { COLUMN, GUTTER, RADIUS, SPACING, useRoles } from '../../theme';
import { ErrorBoundary } from '../ErrorBoundary';
import { MotionView } from '../motion/MotionView';
import { ScreenHeader } from '../ScreenHeader';
import { ToastsBelow } from '../toast/ToastsBelow';
import { useWindow } from '../useWindow';
import { usePanelWidth, useSidebarWidth } from './beside';
import { LayerOpen } from './LayerOpen';
import { PullArea } from './PullArea';
import type { SheetProps } from './Sheet';
import { SheetHead } from './SheetHead';
import { useOpenFocus } from './useOpenFocus';
import { useRise } from './useRise';

/** As far down reaches the close button of a sheet that draws its own head. */
const OWN_CLOSE = 72;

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
  standsOnKeyboard,
  closeButton = true,
  closeOnVeil = true,
  children,
}: SheetProps) {
  const roles = useRoles();
  const window = useWindow();
  const insets = useSafeAreaInsets();
  const sidebar = useSidebarWidth();
  const panel = usePanelWidth();
  const open = use(LayerOpen);
  const view = useRef<ViewInstance>(null);
  useOpenFocus(view, open);
  const scrolled = useRef<ScrollViewInstance>(null);
  const fieldInSight = useFieldInSight(scrolled);
  // Back from where it was hidden, it stands as it was left.
  const shownStep = useRef(step);
  useEffect(() => {
    if (shownStep.current !== step) scrolled.current?.scrollTo({ y: 0, animated: false });
    shownStep.current = step;
  }, [step]);

  const whole = kind === 'full' || kind === 'panel';
  const aside = kind === 'panel' && window.wide;
  const card = !whole && (kind === 'dialog' || window.cards);
  const { veil, body, dragged } = useRise(
    card ? 'card' : kind,
    open,
    window.height,
    aside ? COLUMN.sheet : window.width,
  );

  const tallest = Math.round(
    (window.height - (whole ? 0 : insets.top)) * (card ? Math.min(maxHeight, 0.88) : maxHeight),
  );
  const size: ViewStyle = whole
    ? {
        flex: 1,
        backgroundColor: aside ? roles.surface : roles.background,
        paddingTop: header === null ? 0 : insets.top,
      }
    : {
        backgroundColor: roles.surface,
        borderColor: roles.edge,
        borderTopColor: roles.edgeTop,
        maxHeight: tallest,
        height: scroll ? undefined : tallest,
        // Where the keyboard leaves less room than that, it ends below the status bar.
        flexShrink: 1,
        marginTop: insets.top,
        ...(card
          ? {
              marginBottom: insets.top,
              width: Math.min(width ?? (kind === 'dialog' ? COLUMN.dialog : COLUMN.sheet), window.width - 32),
            }
          : undefined),
      };
  const column: ViewStyle | undefined =
    kind === 'full' ? { width: '100%', maxWidth: width ?? COLUMN.feed, alignSelf: 'center' } : undefined;
  const gutter = whole ? GUTTER : SPACING.lg;
  const inner = padded && { paddingHorizontal: gutter };
  // A card stands above the phone's own bar.
  const foot = card ? SPACING.lg : Math.max(insets.bottom + SPACING.xs, SPACING.lg);

  // What fails in a sheet leaves its frame, and so the way out; a page that draws its own way out gets one.
  const framed = (fallback: ReactNode) => (
    <View style={{ paddingTop: insets.top }}>
      <ScreenHeader title="" onBack={onClose} />
      {fallback}
    </View>
  );
  const content = (
    <ErrorBoundary label={title ?? label} around={whole && header === null ? framed : undefined}>
      {children}
    </ErrorBoundary>
  );

  return (
    <KeyboardAvoidingView
      behavior="padding"
      // On a small phone the keyboard covers the room that the footer leaves to the phone's own buttons.
      keyboardVerticalOffset={footer && window.low && !card ? SPACING.md - foot : 0}
      enabled={!(standsOnKeyboard ?? kind === 'panel')}
      pointerEvents="box-none"
      style={[
        styles.fill,
        card ? styles.centre : styles.bottom,
        card && { paddingRight: panel },
        aside && { left: 'auto', width: COLUMN.sheet, borderLeftWidth: 1, borderLeftColor: roles.edge },
        // As far as under the panel's border, which lets through what lies below.
        kind === 'full' && window.wide && { left: sidebar, right: Math.max(0, panel - 1) },
      ]}
    >
      {!whole && (
        <MotionView style={[StyleSheet.absoluteFill, { backgroundColor: roles.veil }, veil]}>
          <Pressable
            style={styles.flex}
            onPress={closeOnVeil ? onClose : undefined}
            accessible={false}
            tabIndex={-1}
            aria-hidden
            testID="veil"
          />
        </MotionView>
      )}
      <MotionView
        ref={view}
        role="dialog"
        aria-modal={!(whole && window.wide)}
        aria-label={label ?? title}
        accessibilityViewIsModal
        onAccessibilityEscape={onClose}
        tabIndex={-1}
        style={[whole ? styles.flex : card ? styles.card : styles.sheet, size, body]}
      >
        <PullArea
          on={!whole && !card}
          dragged={dragged}
          onClose={onClose}
          style={header === null && !whole && !card && styles.grip}
        >
          {!whole && !card && <View style={[styles.handle, { backgroundColor: roles.fillStrong }]} />}
          {header === undefined ? (
            <SheetHead {...{ title, caption, actions, closeButton, onClose, column }} isPage={whole} />
          ) : (
            header
          )}
          {!whole && <ToastsBelow height={header === null ? OWN_CLOSE : undefined} />}
        </PullArea>
        {scroll ? (
          <ScrollView
            ref={scrolled}
            {...fieldInSight}
            style={whole ? styles.flex : styles.shrink}
            contentContainerStyle={[column, inner, { paddingBottom: footer ? SPACING.lg : foot }]}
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
              { borderTopColor: roles.line, paddingBottom: foot, paddingHorizontal: gutter },
            ]}
          >
            {footer}
          </View>
        )}
      </MotionView>
    </KeyboardAvoidingView>
  );
}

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
