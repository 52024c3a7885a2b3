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
  return open.map((prompt) => {
    const onClose = () => (prompt.type === 'confirm' ? prompt.respond(false) : prompt.respond(null));
    return <LazySheet key={prompt.id} load={load} props={{ prompt, onClose }} />;
  });
}
