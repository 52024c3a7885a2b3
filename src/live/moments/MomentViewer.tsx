import type { DoorProps } from '../../shell/doors';
import { useBackClose } from '../../ui/overlay/backStack';
import { Layered } from '../../ui/overlay/Layered';
import { MomentPlayer } from './MomentPlayer';

/** What people show of an event, over the whole screen. */
export default function MomentViewer(given: DoorProps<'moments'>) {
  useBackClose(true, given.onClose);
  return (
    <Layered covers>
      <MomentPlayer {...given} />
    </Layered>
  );
}
