import type { ScreenProps } from '../../shell/screens';
import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { StoryPlayer } from './StoryPlayer';

/** Plays people's stories in full screen. */
export default function StoryViewer(params: ScreenProps<'stories'>) {
  useBackClose(true, params.onClose);
  return (
    <OverlayPortal covers>
      <StoryPlayer {...params} />
    </OverlayPortal>
  );
}
