import { useEffect, useSyncExternalStore } from 'react';
import { fetchPart } from '../lateCode';
import { questions } from './ask';
import { LateSheet } from './LateSheet';

const load = () => import('./Question');
/** Nobody is asked anything before; after it, a question needs no connection. */
const AHEAD_MS = 4000;

export function Questions() {
  const open = useSyncExternalStore(questions.watch, questions.get, questions.get);
  useEffect(() => {
    const timer = setTimeout(() => void fetchPart(load).catch(() => {}), AHEAD_MS);
    return () => clearTimeout(timer);
  }, []);
  return open.map((question) => {
    const onClose = () => (question.as === 'confirm' ? question.answer(false) : question.answer(null));
    return <LateSheet key={question.id} load={load} given={{ question, onClose }} />;
  });
}
