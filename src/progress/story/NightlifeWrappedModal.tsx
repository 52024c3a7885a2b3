import { useBackClose } from '../../ui/overlay/backStack';
import { Layered } from '../../ui/overlay/Layered';
import type { Wrapped } from '../nights/wrapped';
import { WrappedStory } from './WrappedStory';

export interface StoryProps {
  wrappedData: Wrapped;
  /** How many nights each month had. */
  months: readonly number[];
  onClose: () => void;
}

/** Somebody's year of nights over the whole screen, in four slides. */
export default function NightlifeWrappedModal(given: StoryProps) {
  useBackClose(true, given.onClose);
  return (
    <Layered covers>
      <WrappedStory {...given} />
    </Layered>
  );
}
