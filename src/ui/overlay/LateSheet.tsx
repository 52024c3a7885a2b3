import { useEffect, useEffectEvent } from 'react';
import { couldNotOpen, type LoadPart, useLateCode } from '../lateCode';

/** A sheet whose code comes when it is opened; when it does not, the person is told, and the sheet is given up. */
export function LateSheet<P extends { onClose: () => void }>({
  load,
  given,
}: {
  load: LoadPart<P>;
  given: P;
}) {
  const { Part: Sheet, failed } = useLateCode(load);
  const giveUp = useEffectEvent(() => {
    void couldNotOpen();
    given.onClose();
  });
  useEffect(() => {
    if (failed) giveUp();
  }, [failed]);
  return Sheet && <Sheet {...given} />;
}
