import type { DoorProps } from '../../shell/doors';
import { useBackClose } from '../../ui/overlay/backStack';
import { Layered } from '../../ui/overlay/Layered';
import { StoryPlayer } from './StoryPlayer';

/** People's stories over the whole screen, one after the other. */
export default function StoryViewer(given: DoorProps<'stories'>) {
  useBackClose(true, given.onClose);
  return (
    <Layered covers>
      <StoryPlayer {...given} />
    </Layered>
  );
}
