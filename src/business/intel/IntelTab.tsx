import type { TabProps } from '../hub/hub';
import { QuickMoves } from './QuickMoves';

/** How it goes, and what to do next. */
export default function IntelTab({ hub }: TabProps) {
  return hub.isBeside ? null : <QuickMoves hub={hub} />;
}
