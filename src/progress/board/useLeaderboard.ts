import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimeoutRef } from '../../core/hooks/useTimeoutRef';
import { useRead } from '../../data/kit/useRead';
import { type BoardPeriod, readScoreBoard, watchScoreBoard } from '../../data/progress/scoreBoard';
import { useIsAppActive } from '../../ui/useIsAppActive';
import { applyScores } from './applyScores';

/** Time after the last scroll event before live scores are applied. */
const SCROLL_IDLE_MS = 600;

/** Leaderboard with live scores. The order doesn't change while the user scrolls. */
export function useLeaderboard() {
  const [period, setPeriod] = useState<BoardPeriod>('All-Time');
  const isInFront = useIsAppActive();
  /** Incremented when the app leaves the foreground, to refetch on return. */
  const [absences, setAbsences] = useState(0);
  const { state, value, reload, change } = useRead(period, () => readScoreBoard(period), String(absences));

  /** True only after a pull to refresh; automatic refetches show no spinner. */
  const [isPulledToRefresh, setPulledToRefresh] = useState(false);
  useEffect(() => {
    if (state !== 'loading') setPulledToRefresh(false);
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
      isRunning: isPulledToRefresh,
      start() {
        setPulledToRefresh(true);
        reload();
      },
    },
    /** Call it on every scroll event. */
    onScroll() {
      clearTimeout(scrollIdleTimer.current);
      scrollIdleTimer.current = setTimeout(() => {
        scrollIdleTimer.current = undefined;
        if (Object.keys(pendingScores.current).length && !applyPending()) reload();
      }, SCROLL_IDLE_MS);
    },
  };
}
