import type { ReactNode } from 'react';
import { useWindow } from '../useWindow';
import { KEEP_OPEN, useBackClose } from './backStack';
import { LazySheetFrame } from './LazySheetFrame';
import { OverlayPortal } from './OverlayPortal';
import { showConfirm } from './prompts';

export type SheetKind =
  /** Rises from the bottom; a card in the middle of wide windows. */
  | 'bottom'
  /** A whole page of its own; beside the sidebar of wide windows. */
  | 'full'
  /** A card in the middle at every width. */
  | 'dialog'
  /** A conversation: a whole page, or a panel at the right that leaves the list in reach. */
  | 'panel';

export type SheetProps = {
  visible?: boolean;
  onClose: () => void;
  kind?: SheetKind;
  title?: string;
  /** Second line of the title. */
  caption?: string;
  /** What a screen reader calls it, when the title does not stand there. */
  label?: string;
  /** Buttons beside the title. */
  actions?: ReactNode;
  /**
   * Takes the place of the title row. Null leaves it out: the content then begins at the very top,
   * under the handle or, on a whole page, under the status bar.
   */
  header?: ReactNode;
  /** Stays at the foot, above a line, while the rest scrolls. */
  footer?: ReactNode;
  /** Share of the window's height it may take: 0.94, a person 0.9, lists 0.7. */
  maxHeight?: number;
  /** What it shows of several things in turn: the next one begins at its top. */
  step?: string | number;
  /** False for content that scrolls by itself (a list): it is then given the whole height. */
  scroll?: boolean;
  /** False lets the content reach the edges. */
  padded?: boolean;
  /** Width of a dialog (326) or of the column of a full sheet (664). */
  width?: number;
  /** What is written in stands on the keyboard by itself, as a conversation does: the sheet stays where it is. */
  standsOnKeyboard?: boolean;
  /** The close button beside the title. */
  closeButton?: boolean;
  /** False where a tap beside it would lose what was typed. */
  closeOnBackdrop?: boolean;
  /** It holds what was typed and stands nowhere else: back, a pull and the close button ask first. */
  isUnsaved?: boolean;
  children?: ReactNode;
};

const DISCARD_PROMPT = {
  title: 'Discard what you entered?',
  action: 'Discard',
  cancel: 'Keep',
  danger: true,
};

/** Wherever it is written, it is drawn above everything that opened before it. */
export function Sheet({ visible = true, onClose, kind = 'bottom', isUnsaved = false, ...rest }: SheetProps) {
  const window = useWindow();
  const confirmClose = () => {
    void showConfirm(DISCARD_PROMPT).then((yes) => yes && onClose());
    return KEEP_OPEN;
  };
  const close = isUnsaved ? confirmClose : onClose;
  useBackClose(visible, close);
  if (!visible) return null;
  const isTwoPane = (kind === 'panel' || kind === 'full') && window.wide;
  return (
    <OverlayPortal modal={!isTwoPane} covers={kind === 'full' || (kind === 'panel' && !window.wide)}>
      <LazySheetFrame {...rest} kind={kind} onClose={close} />
    </OverlayPortal>
  );
}
