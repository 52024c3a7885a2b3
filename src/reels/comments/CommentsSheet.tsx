import { Sheet } from '../../ui/overlay/Sheet';
import { ReelComments, type ReelCommentsProps } from './ReelComments';

/** Comments over the lower part of the reel, which keeps playing. */
export default function CommentsSheet({
  onClose,
  ...commentsProps
}: ReelCommentsProps & { onClose: () => void }) {
  return (
    <Sheet title="Comments" maxHeight={0.62} scroll={false} padded={false} onClose={onClose}>
      <ReelComments key={commentsProps.reel.id} {...commentsProps} />
    </Sheet>
  );
}
