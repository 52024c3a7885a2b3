import type { StripProps } from '../feedStrips';
import GoOutNudge from './GoOutNudge';
import { TopLineContext } from './TopLineContext';

/** Shows the first nudge below the first card; the top line chooses it. */
export default function FirstNudge(props: StripProps) {
  return (
    <TopLineContext value="below">
      <GoOutNudge {...props} />
    </TopLineContext>
  );
}
