import type { ScreenProps } from '../../shell/screens';
import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { MomentPlayer } from './MomentPlayer';

/** Full-screen viewer for an event's moments. */
export default function MomentViewer(props: ScreenProps<'moments'>) {
  useBackClose(true, props.onClose);
  return (
    <OverlayPortal covers>
      <MomentPlayer {...props} />
    </OverlayPortal>
  );
}
