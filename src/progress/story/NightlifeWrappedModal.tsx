import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import type { WrappedYear } from '../nights/wrapped';
import { WrappedStory } from './WrappedStory';

export interface WrappedStoryProps {
  wrappedData: WrappedYear;
  /** Number of Touch Downs per month. */
  months: readonly number[];
  onClose: () => void;
}

/** Full-screen recap of the user's year in four slides. */
export default function NightlifeWrappedModal(storyProps: WrappedStoryProps) {
  useBackClose(true, storyProps.onClose);
  return (
    <OverlayPortal covers>
      <WrappedStory {...storyProps} />
    </OverlayPortal>
  );
}
