import type { StripProps } from '../feedStrips';
import GoOutNudge from './GoOutNudge';
import { TopLineContext } from './TopLineContext';

/** Shows the very first nudge below the first card. The top line selects it. */
export default function FirstNudge(props: StripProps) {
  return (
    <TopLineContext value="below">
      <GoOutNudge {...props} />
    </TopLineContext>
  );
}
