import { Sheet } from '../../ui/overlay/Sheet';
import { ReelCommentList, type ReelCommentsProps } from './ReelCommentList';

/** Comments over the lower part of the reel, which keeps playing. */
export default function CommentsSheet({
  onClose,
  ...commentsProps
}: ReelCommentsProps & { onClose: () => void }) {
  return (
    <Sheet title="Comments" maxHeight={0.62} scroll={false} padded={false} onClose={onClose}>
      <ReelCommentList key={commentsProps.reel.id} {...commentsProps} />
    </Sheet>
  );
}
