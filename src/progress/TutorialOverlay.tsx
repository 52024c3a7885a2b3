import { haptics } from '../device/haptics';
import { useTutorial } from '../shell/tutorials/TutorialProvider';
import { useBackClose } from '../ui/overlay/backStack';
import { OverlayPortal } from '../ui/overlay/OverlayPortal';
import { TutorialPlayer } from './TutorialPlayer';

/** Shows the open tutorial above all screens. Skipped tutorials count as completed too. */
export default function TutorialOverlay() {
  const { activeTutorial, markCompleted, closeTutorial } = useTutorial();
  const end = () => {
    if (activeTutorial) markCompleted(activeTutorial.tutorial.id);
    closeTutorial();
  };
  useBackClose(activeTutorial !== null, () => {
    haptics.medium();
    end();
  });
  if (!activeTutorial) return null;
  return (
    <OverlayPortal>
      <TutorialPlayer {...activeTutorial} onEnd={end} />
    </OverlayPortal>
  );
}
