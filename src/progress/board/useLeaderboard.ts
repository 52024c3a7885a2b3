import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimeoutRef } from '../../core/hooks/useTimeoutRef';
import { useRead } from '../../data/kit/useRead';
import { type BoardPeriod, readScoreBoard, watchScoreBoard } from '../../data/progress/scoreBoard';
import { useIsAppActive } from '../../ui/useIsAppActive';
import { applyScores } from './applyScores';

/** After a finger or wheel has let the list go. */
const SCROLL_IDLE_MS = 600;

/** Who leads, as it changes. While somebody moves the list, it stays as it is. */
export function useLeaderboard() {
  const [period, setPeriod] = useState<BoardPeriod>('All-Time');
  const isInFront = useIsAppActive();
  /** What went by meanwhile is read. */
  const [absences, setAbsences] = useState(0);
  const { state, value, reload, change } = useRead(period, () => readScoreBoard(period), String(absences));

  /** Somebody pulled the list down; what is renewed by itself shows no sign of it. */
  const [isPulled, setPulled] = useState(false);
  useEffect(() => {
    if (state !== 'loading') setPulled(false);
  }, [state]);

  const pendingScores = useRef<Record<string, number>>({});
  const scrollIdleTimer = useTimeoutRef();
  const applyPending = () => {
    const scores = pendingScores.current;
    pendingScores.current = {};
    return change((board) => applyScores(board, scores));
  };

  const onScores = useEffectEvent((scores: Record<string, number>) => {
    Object.assign(pendingScores.current, scores);
    return scrollIdleTimer.current !== undefined || applyPending();
  });
  const refetch = useEffectEvent(reload);
  useEffect(() => {
    if (!isInFront) return () => setAbsences((times) => times + 1);
    return watchScoreBoard(
      (scores) => onScores(scores),
      () => refetch(),
    );
  }, [isInFront]);

  return {
    period,
    setPeriod,
    board: value ?? [],
    state,
    reload,
    refresh: {
      isRunning: isPulled,
      start() {
        setPulled(true);
        reload();
      },
    },
    /** To be called as long as the list is moved. */
    onScroll() {
      clearTimeout(scrollIdleTimer.current);
      scrollIdleTimer.current = setTimeout(() => {
        scrollIdleTimer.current = undefined;
        if (Object.keys(pendingScores.current).length && !applyPending()) reload();
      }, SCROLL_IDLE_MS);
    },
  };
}
