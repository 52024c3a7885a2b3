import { useSyncExternalStore } from 'react';
import { forgetWithPerson } from '../../core/store/personal';

interface ConsoleState {
  /** The newest first. */
  lines: readonly { id: number; msg: string; timestamp: string }[];
  figures: { vps: number; liquidity: number; security_score: number };
}

const START: ConsoleState = { lines: [], figures: { vps: 0, liquidity: 0, security_score: 100 } };
let state = START;
let nextId = 1;
const listeners = new Set<() => void>();

function put(next: ConsoleState) {
  state = next;
  for (const listener of listeners) listener();
}

/** What the console has written and worked out; it outlives the closed console, until somebody else signs in. */
export const consoleState = {
  get: () => state,
  watch(listener: () => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  /** Several at once stand in the order given, above all before. */
  log(...messages: string[]) {
    const timestamp = new Date().toLocaleTimeString('en-ZA');
    put({ ...state, lines: [...messages.map((msg) => ({ id: nextId++, msg, timestamp })), ...state.lines] });
  },
  setFigures: (figures: ConsoleState['figures']) => put({ ...state, figures }),
};
forgetWithPerson(() => put(START));

export const useConsole = () => useSyncExternalStore(consoleState.watch, consoleState.get, consoleState.get);
