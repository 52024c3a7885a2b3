import { useState } from 'react';
import { useBusy } from '../core/hooks/useBusy';
import { tell } from '../core/tell';
import { MOST, tooLong } from '../core/text/limits';
import { saveCaption } from '../data/reels/ownReels';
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
  const most = MOST['reels.caption'];
  const isChanged = caption !== (reel.caption ?? '');

  const save = async () => {
    const text = caption.trim();
    if (!startSaving()) return;
    const isStored = await saveCaption(reel.id, text);
    endSaving();
    if (!isStored) return tell('Could not save your caption. Try again.', 'error');
    onSaved(reel.id, text);
    onClose();
  };

  return (
    <Sheet
      title="Edit Caption"
      closeOnVeil={!isChanged}
      isUnsaved={isChanged && !isSaving}
      onClose={onClose}
      footer={
        <Button
          label="Save Caption"
          busy={isSaving}
          disabled={!!tooLong(caption, most)}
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
        most={most}
        value={caption}
        onChangeText={setCaption}
      />
    </Sheet>
  );
}
