import type { Row } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { ClubForm } from './ClubForm';
import { useClubForm } from './useClubForm';

interface ClubCreateModalProps {
  /** Club to edit; omitted for a new one. */
  club?: Row<'clubs'>;
  onClose: () => void;
  onStored?: () => void;
}

/** Sheet to create or edit a club. */
export function ClubCreateModal({ club, onClose, onStored }: ClubCreateModalProps) {
  const { user } = useAuth();
  const handleStored = () => {
    onStored?.();
    onClose();
  };
  const form = useClubForm(user?.id ?? null, handleStored, club);
  return (
    <Sheet
      title={club ? 'Edit Club' : 'Create Club'}
      closeOnBackdrop={!form.hasInput}
      isUnsaved={form.hasInput && !form.isBusy}
      onClose={onClose}
      footer={
        <Button
          label={club ? 'Save' : 'Create'}
          busy={form.isBusy}
          disabled={!form.canSave}
          onPress={() => void form.save()}
        />
      }
    >
      <ClubForm form={form} />
    </Sheet>
  );
}
