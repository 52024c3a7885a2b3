import type { ScreenProps } from '../../shell/screens';
import { SPACING } from '../../theme';
import { useBackClose } from '../../ui/overlay/backStack';
import { Sheet } from '../../ui/overlay/Sheet';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { EditStep } from './EditStep';
import { PickStep } from './PickStep';
import { ReelFooter } from './ReelFooter';
import { useReelEditor } from './useReelEditor';

export default function CreateReelModal({ onClose }: ScreenProps<'newReel'>) {
  const reel = useReelEditor(onClose);
  const { file, isEditing, leaving } = reel;
  const leave = () => void reel.leave();
  if (!file || !isEditing) {
    return (
      <Sheet title="New Reel" onClose={leave}>
        <PickStep reel={reel} />
      </Sheet>
    );
  }
  const back = leaving ? leave : reel.back;
  return (
    <Sheet
      label="Reel Advanced Editor"
      header={<ScreenHeader title="Reel Advanced Editor" onBack={back} gutter={SPACING.lg} />}
      closeOnBackdrop={false}
      scroll={false}
      padded={false}
      onClose={leave}
      footer={<ReelFooter reel={reel} />}
    >
      <BackToFirstStep onBack={back} />
      <EditStep reel={reel} file={file} />
    </Sheet>
  );
}

/** Android: the back button returns to the first step before closing the sheet. */
function BackToFirstStep({ onBack }: { onBack: () => void }) {
  useBackClose(true, onBack);
  return null;
}
