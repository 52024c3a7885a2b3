import { View } from 'react-native';
import { NO_CONNECTION } from '../../data/kit/outbox';
import { ListRow } from '../../ui/ListRow';
import type { ReelForm } from './form';
import type { UnsentReel } from './newReels';
import { isLeaving, type NewReelState } from './useNewReel';

function stateOf({ sending, reason, part = 0, ...reel }: UnsentReel) {
  if (reason === NO_CONNECTION) return 'Goes out once there is a connection';
  if (sending === 'failed') return `Not posted: ${reason}`;
  return reel.url ? 'Posting…' : `On its way: ${Math.round(part * 100)} %`;
}

const LETTERS = 60;
const nameOf = ({ caption }: ReelForm) => caption.trim().slice(0, LETTERS);

/** What has not arrived yet, and what was begun here: a tap leads back to it. */
export function WaitingReels({ reel }: { reel: NewReelState }) {
  if (!reel.file && !reel.waiting.length) return null;
  return (
    <View>
      {!!reel.file && (
        <ListRow icon="edit-2" title="Go on editing" caption={nameOf(reel.form)} onPress={reel.goOn} />
      )}
      {reel.waiting.map((one) => (
        <ListRow
          key={one.id}
          icon={isLeaving(one) ? 'send' : 'alert-triangle'}
          title={nameOf(one.form)}
          caption={stateOf(one)}
          onPress={() => reel.reopen(one)}
        />
      ))}
    </View>
  );
}
