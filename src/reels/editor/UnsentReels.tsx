import { View } from 'react-native';
import { NO_CONNECTION } from '../../data/kit/outbox';
import { ListRow } from '../../ui/ListRow';
import type { ReelForm } from './reelForm';
import type { UnsentReel } from './reelOutbox';
import { isUploading, type ReelEditorState } from './useReelEditor';

function unsentReelStatusOf({ sending, reason, part = 0, ...reel }: UnsentReel) {
  if (reason === NO_CONNECTION) return 'Will be sent once you are connected';
  if (sending === 'failed') return `Not posted: ${reason}`;
  return reel.url ? 'Posting…' : `On its way: ${Math.round(part * 100)} %`;
}

const MAX_TITLE_LENGTH = 60;
const reelTitleOf = ({ caption }: ReelForm) => caption.trim().slice(0, MAX_TITLE_LENGTH);

/** Unsent reels and drafts; a tap reopens them. */
export function UnsentReels({ reel }: { reel: ReelEditorState }) {
  if (!reel.file && !reel.waiting.length) return null;
  return (
    <View>
      {!!reel.file && (
        <ListRow
          icon="edit-2"
          title="Go on editing"
          caption={reelTitleOf(reel.form)}
          onPress={reel.startEditing}
        />
      )}
      {reel.waiting.map((unsentReel) => (
        <ListRow
          key={unsentReel.id}
          icon={isUploading(unsentReel) ? 'send' : 'alert-triangle'}
          title={reelTitleOf(unsentReel.form)}
          caption={unsentReelStatusOf(unsentReel)}
          onPress={() => reel.reopen(unsentReel)}
        />
      ))}
    </View>
  );
}
