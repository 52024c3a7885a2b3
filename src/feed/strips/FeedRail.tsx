import { useContext } from 'react';
import { type RailProps, Rail as Strip } from '../../ui/Rail';
import { FeedContext } from '../feedContext';

/** Shows a horizontal list that extends to the edge of the feed's column or screen. */
export function FeedRail({ bleed, ...rest }: RailProps) {
  const feedContext = useContext(FeedContext);
  return <Strip {...rest} bleed={bleed ?? feedContext?.space.bleed} />;
}
