import { DarkTheme } from '../../theme/DarkTheme';
import { useBackClose } from './backStack';
import { LazySheetFrame } from './LazySheetFrame';
import { OverlayPortal } from './OverlayPortal';
import type { SheetProps } from './Sheet';

/** A sheet that is dark in every theme, for use at night. */
export function DarkSheet({ kind = 'bottom', onClose, ...rest }: Omit<SheetProps, 'visible'>) {
  useBackClose(true, onClose);
  return (
    <OverlayPortal>
      <DarkTheme>
        <LazySheetFrame {...rest} kind={kind} onClose={onClose} />
      </DarkTheme>
    </OverlayPortal>
  );
}
