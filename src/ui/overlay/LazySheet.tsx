import { useEffect, useEffectEvent } from 'react';
import { type LoadComponent, showLoadError, useLazyComponent } from '../lazyComponent';

/** A sheet whose code is loaded when it opens. If loading fails, shows an error and closes the sheet. */
export function LazySheet<P extends { onClose: () => void }>({
  load,
  props,
}: {
  load: LoadComponent<P>;
  props: P;
}) {
  const { Part: Sheet, failed } = useLazyComponent(load);
  const closeWithError = useEffectEvent(() => {
    void showLoadError();
    props.onClose();
  });
  useEffect(() => {
    if (failed) closeWithError();
  }, [failed]);
  return Sheet && <Sheet {...props} />;
}
