import { Sheet } from '../../ui/overlay/Sheet';
import { Comments, type CommentsProps } from './Comments';

/** Rises over the lower part of the reel, which goes on. */
export default function CommentsSheet({ onClose, ...given }: CommentsProps & { onClose: () => void }) {
  return (
    <Sheet title="Comments" maxHeight={0.62} scroll={false} padded={false} onClose={onClose}>
      <Comments key={given.reel.id} {...given} />
    </Sheet>
  );
}
