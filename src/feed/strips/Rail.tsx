import { useContext } from 'react';
import { type RailProps, Rail as Strip } from '../../ui/Rail';
import { FeedContext } from '../feedContext';

/** As wide as the feed's own column lets it be. */
export function Rail({ bleed, ...rest }: RailProps) {
  const shared = useContext(FeedContext);
  return <Strip {...rest} bleed={bleed ?? shared?.space.bleed} />;
}
