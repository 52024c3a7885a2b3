import type { ScreenProps } from '../../shell/screens';
import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { MomentPlayer } from './MomentPlayer';

/** What people show of an event, over the whole screen. */
export default function MomentViewer(props: ScreenProps<'moments'>) {
  useBackClose(true, props.onClose);
  return (
    <OverlayPortal covers>
      <MomentPlayer {...props} />
    </OverlayPortal>
  );
}
