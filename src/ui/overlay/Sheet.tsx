import type { ReactNode } from 'react';
import { useWindow } from '../useWindow';
import { KEEP_OPEN, useBackClose } from './backStack';
import { LazySheetFrame } from './LazySheetFrame';
import { OverlayPortal } from './OverlayPortal';
import { showConfirm } from './prompts';

export type SheetKind =
  /** Slides in from the bottom. A centred card in wide windows. */
  | 'bottom'
  /** A full page. Leaves the sidebar of wide windows visible. */
  | 'full'
  /** A centred card at every width. */
  | 'dialog'
  /** A conversation: a full page, or a panel at the right of wide windows next to the list. */
  | 'panel';

export type SheetProps = {
  visible?: boolean;
  onClose: () => void;
  kind?: SheetKind;
  title?: string;
  /** Second line of the title. */
  caption?: string;
  /** Screen reader label, if there is no visible title. */
  label?: string;
  /** Buttons next to the title. */
  actions?: ReactNode;
  /**
   * Replaces the title row. Null omits it, so that the content starts directly below the handle, or below the
   * status bar on a full page.
   */
  header?: ReactNode;
  /** Stays at the bottom, below a divider, while the content scrolls. */
  footer?: ReactNode;
  /** Maximum share of the window's height: 0.94 by default, 0.9 for people, 0.7 for lists. */
  maxHeight?: number;
  /** Identifies the current step. The sheet scrolls to the top when it changes. */
  step?: string | number;
  /** False for content that scrolls by itself, such as a list. The sheet then takes its full height. */
  scroll?: boolean;
  /** False lets the content extend to the edges. */
  padded?: boolean;
  /** Width of a dialog (default 326), or of the column in a full sheet (default 664). */
  width?: number;
  /**
   * The content positions its input above the keyboard itself, as conversations do, so the sheet doesn't
   * move.
   */
  isAboveKeyboard?: boolean;
  closeButton?: boolean;
  /** False prevents losing input by a tap on the backdrop. */
  closeOnBackdrop?: boolean;
  /** The sheet contains unsaved input, so closing it asks for confirmation. */
  isUnsaved?: boolean;
  children?: ReactNode;
};

const DISCARD_PROMPT = {
  title: 'Discard what you entered?',
  action: 'Discard',
  cancel: 'Keep',
  danger: true,
};

/** A sheet, dialog or panel. Rendered above all layers that are already open, wherever it is declared. */
export function Sheet({ visible = true, onClose, kind = 'bottom', isUnsaved = false, ...rest }: SheetProps) {
  const window = useWindow();
  const confirmClose = () => {
    void showConfirm(DISCARD_PROMPT).then((isConfirmed) => isConfirmed && onClose());
    return KEEP_OPEN;
  };
  const close = isUnsaved ? confirmClose : onClose;
  useBackClose(visible, close);
  if (!visible) return null;
  const isTwoPane = (kind === 'panel' || kind === 'full') && window.isWide;
  return (
    <OverlayPortal modal={!isTwoPane} covers={kind === 'full' || (kind === 'panel' && !window.isWide)}>
      <LazySheetFrame {...rest} kind={kind} onClose={close} />
    </OverlayPortal>
  );
}
