import type { ScreenProps } from '../../shell/screens';
import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { StoryPlayer } from './StoryPlayer';

/** People's stories over the whole screen, one after the other. */
export default function StoryViewer(params: ScreenProps<'stories'>) {
  useBackClose(true, params.onClose);
  return (
    <OverlayPortal covers>
      <StoryPlayer {...params} />
    </OverlayPortal>
  );
}
