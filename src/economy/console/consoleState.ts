import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { forgetWithPerson } from '../../core/store/personal';

interface ConsoleState {
  /** The newest first. */
  lines: readonly { id: number; msg: string; timestamp: string }[];
  figures: { vps: number; liquidity: number; security_score: number };
}

const START: ConsoleState = { lines: [], figures: { vps: 0, liquidity: 0, security_score: 100 } };
let state = START;
let nextId = 1;
const changes = createSignal();

function put(next: ConsoleState) {
  state = next;
  changes.tell();
}

/** What the console has written and worked out; it outlives the closed console, until somebody else signs in. */
export const consoleState = {
  get: () => state,
  watch: changes.watch,
  /** Several at once stand in the order given, above all before. */
  log(...messages: string[]) {
    const timestamp = new Date().toLocaleTimeString('en-ZA');
    put({ ...state, lines: [...messages.map((msg) => ({ id: nextId++, msg, timestamp })), ...state.lines] });
  },
  setFigures: (figures: ConsoleState['figures']) => put({ ...state, figures }),
};
forgetWithPerson(() => put(START));

export const useConsole = () => useSyncExternalStore(consoleState.watch, consoleState.get, consoleState.get);
