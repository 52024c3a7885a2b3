import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { forgetWithPerson } from '../../core/store/personal';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';

interface ConsoleState {
  /** The newest first. */
  lines: readonly { id: number; msg: string; timestamp: string }[];
  figures: { vps: number; liquidity: number; security_score: number };
  /** What each action weighs. */
  weights: Readonly<Record<string, number>>;
}

const start = (): ConsoleState => ({
  lines: [],
  figures: { vps: 0, liquidity: 0, security_score: 100 },
  weights: { ...VibeEquityLedger.MULTIPLIERS },
});
let state = start();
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
  /** Copies the weights, which the ledger changes in place. */
  readWeights: () => put({ ...state, weights: { ...VibeEquityLedger.MULTIPLIERS } }),
  setFigures: (figures: ConsoleState['figures']) => put({ ...state, figures }),
};
forgetWithPerson(() => put(start()));

export const useConsole = () => useSyncExternalStore(consoleState.watch, consoleState.get, consoleState.get);
