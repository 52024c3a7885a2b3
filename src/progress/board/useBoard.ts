import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimer } from '../../core/hooks/useTimer';
import { useRead } from '../../data/kit/useRead';
import { type BoardPeriod, readScoreBoard, watchScoreBoard } from '../../data/progress/scoreBoard';
import { useAppInFront } from '../../ui/useAppInFront';
import { withScores } from './order';

/** After a finger or wheel has let the list go. */
const REST_MS = 600;

/** Who leads, as it changes. While somebody moves the list, it stays as it is. */
export function useBoard() {
  const [period, setPeriod] = useState<BoardPeriod>('All-Time');
  const isInFront = useAppInFront();
  /** What went by meanwhile is read. */
  const [absences, setAbsences] = useState(0);
  const { state, value, reload, change } = useRead(period, () => readScoreBoard(period), String(absences));

  /** Somebody pulled the list down; what is renewed by itself shows no sign of it. */
  const [isPulled, setPulled] = useState(false);
  useEffect(() => {
    if (state !== 'loading') setPulled(false);
  }, [state]);

  const told = useRef<Record<string, number>>({});
  const rest = useTimer();
  const settle = () => {
    const scores = told.current;
    told.current = {};
    return change((board) => withScores(board, scores));
  };

  const onTold = useEffectEvent((scores: Record<string, number>) => {
    Object.assign(told.current, scores);
    return rest.current !== undefined || settle();
  });
  const onGone = useEffectEvent(reload);
  useEffect(() => {
    if (!isInFront) return () => setAbsences((times) => times + 1);
    return watchScoreBoard(
      (scores) => onTold(scores),
      () => onGone(),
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
    hold() {
      clearTimeout(rest.current);
      rest.current = setTimeout(() => {
        rest.current = undefined;
        if (Object.keys(told.current).length && !settle()) reload();
      }, REST_MS);
    },
  };
}
