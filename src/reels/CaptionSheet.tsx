/*
 * Lets the user edit the caption of a reel in a sheet. The text lives in local state until it is
 * saved; the parent hears of it through `onSaved` once the repository reports success, and then
 * the sheet closes.
 */
import { useState } from 'react';
import { useBusy } from '../core/hooks/useBusy';
import { excessLengthText, MAX_LENGTHS } from '../core/text/limits';
import { showToast } from '../core/toast';
import { saveReelCaption } from '../data/reels/ownReels';
import type { Reel } from '../data/reels/reelsRepository';
import { Button } from '../ui/Button';
import { Sheet } from '../ui/overlay/Sheet';
import { TextField } from '../ui/TextField';

interface CaptionSheetProps {
  reel: Reel;
  onSaved: (id: string, caption: string) => void;
  onClose: () => void;
}

export default function CaptionSheet({ reel, onSaved, onClose }: CaptionSheetProps) {
  const [caption, setCaption] = useState(reel.caption ?? '');
  const [isSaving, startSaving, endSaving] = useBusy();
  const maxLength = MAX_LENGTHS['reels.caption'];
  // A missing caption counts as empty, so opening such a reel isn't yet a change. A change stops
  // the backdrop from closing the sheet.
  const isChanged = caption !== (reel.caption ?? '');

  const save = async () => {
    const text = caption.trim();
    // Does nothing if no new save may start, so a second press can't send the caption twice.
    if (!startSaving()) return;
    const isStored = await saveReelCaption(reel.id, text);
    endSaving();
    // The sheet stays open with the typed text, so the user can try again.
    if (!isStored) return showToast('Could not save your caption. Try again.', 'error');
    onSaved(reel.id, text);
    onClose();
  };

  return (
    <Sheet
      title="Edit Caption"
      closeOnBackdrop={!isChanged}
      isUnsaved={isChanged && !isSaving}
      onClose={onClose}
      footer={
        <Button
          label="Save Caption"
          busy={isSaving}
          disabled={!!excessLengthText(caption, maxLength)}
          onPress={() => void save()}
        />
      }
    >
      <TextField
        multiline
        autoFocus
        counter
        hideLabel
        label="Caption"
        placeholder="Write a caption..."
        characterLimit={maxLength}
        value={caption}
        onChangeText={setCaption}
      />
    </Sheet>
  );
}
