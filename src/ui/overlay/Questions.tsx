/*
 * Renders a late-loaded sheet for each open question and, through `whenIdle`, fetches that sheet's
 * code before it is needed.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { whenIdle } from '../../core/whenIdle';
import { fetchPart } from '../lateCode';
import { questions } from './ask';
import { LateSheet } from './LateSheet';

const load = () => import('./Question');
const PATIENCE_MS = 4000;

export function Questions() {
  const open = useSyncExternalStore(questions.watch, questions.get, questions.get);
  // From then on a question needs no connection.
  useEffect(() => whenIdle(() => void fetchPart(load).catch(() => {}), PATIENCE_MS), []);
  return open.map((question) => {
    // Closing must answer too, because the promise made by `ask` settles only through `answer`.
    const onClose = () => (question.as === 'confirm' ? question.answer(false) : question.answer(null));
    return <LateSheet key={question.id} load={load} given={{ question, onClose }} />;
  });
}
