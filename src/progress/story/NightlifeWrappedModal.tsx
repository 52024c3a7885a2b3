import { useBackClose } from '../../ui/overlay/backStack';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import type { WrappedYear } from '../nights/wrapped';
import { WrappedStory } from './WrappedStory';

export interface WrappedStoryProps {
  wrappedData: WrappedYear;
  /** How many nights each month had. */
  months: readonly number[];
  onClose: () => void;
}

/** Somebody's year of nights over the whole screen, in four slides. */
export default function NightlifeWrappedModal(storyProps: WrappedStoryProps) {
  useBackClose(true, storyProps.onClose);
  return (
    <OverlayPortal covers>
      <WrappedStory {...storyProps} />
    </OverlayPortal>
  );
}
