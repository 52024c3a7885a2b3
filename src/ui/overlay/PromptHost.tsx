import { useEffect, useSyncExternalStore } from 'react';
import { runWhenIdle } from '../../core/whenIdle';
import { preloadComponent } from '../lazyComponent';
import { LazySheet } from './LazySheet';
import { promptStore } from './prompts';

const load = () => import('./PromptSheet');
const PRELOAD_DELAY_MS = 4000;

export function PromptHost() {
  const open = useSyncExternalStore(promptStore.watch, promptStore.get, promptStore.get);
  // Load the prompt's code early, so that prompts also open offline.
  useEffect(() => runWhenIdle(() => void preloadComponent(load).catch(() => {}), PRELOAD_DELAY_MS), []);
  return open.map((question) => {
    const onClose = () => (question.type === 'confirm' ? question.respond(false) : question.respond(null));
    return <LazySheet key={question.id} load={load} props={{ question, onClose }} />;
  });
}
