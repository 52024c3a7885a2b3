import type { DoorProps } from '../../shell/doors';
import { SPACING } from '../../theme';
import { useBackClose } from '../../ui/overlay/backStack';
import { Sheet } from '../../ui/overlay/Sheet';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { EditStep } from './EditStep';
import { PickStep } from './PickStep';
import { ReelFoot } from './ReelFoot';
import { useNewReel } from './useNewReel';

/** A short video or photo, dressed and posted. */
export default function CreateReelModal({ onClose }: DoorProps<'newReel'>) {
  const reel = useNewReel(onClose);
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
      closeOnVeil={false}
      scroll={false}
      padded={false}
      onClose={leave}
      footer={<ReelFoot reel={reel} />}
    >
      <BackFirst onBack={back} />
      <EditStep reel={reel} file={file} />
    </Sheet>
  );
}

/** The back button leads to the first step before it closes the sheet. */
function BackFirst({ onBack }: { onBack: () => void }) {
  useBackClose(true, onBack);
  return null;
}
