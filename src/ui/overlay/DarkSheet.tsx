import { DarkTheme } from '../../theme/DarkTheme';
import { useBackClose } from './backStack';
import { Frame } from './Frame';
import { Layered } from './Layered';
import type { SheetProps } from './Sheet';

/** A sheet that is dark in every theme: nothing white lights up the night. */
export function DarkSheet({ kind = 'bottom', onClose, ...rest }: Omit<SheetProps, 'visible'>) {
  useBackClose(true, onClose);
  return (
    <Layered>
      <DarkTheme>
        <Frame {...rest} kind={kind} onClose={onClose} />
      </DarkTheme>
    </Layered>
  );
}
