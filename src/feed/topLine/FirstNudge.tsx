import type { StripGiven } from '../strips';
import GoOutNudge from './GoOutNudge';
import { LineContext } from './lineContext';

/** Shows the first nudge below the first card; the top line chooses it. */
export default function FirstNudge(props: StripGiven) {
  return (
    <LineContext value="below">
      <GoOutNudge {...props} />
    </LineContext>
  );
}
