import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { onSignOut } from '../../core/store/userSession';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';

interface ConsoleState {
  /** Newest first. */
  lines: readonly { id: number; msg: string; timestamp: string }[];
  stats: { vps: number; liquidity: number; security_score: number };
  /** Weight of each action in the ledger. */
  weights: Readonly<Record<string, number>>;
}

const start = (): ConsoleState => ({
  lines: [],
  stats: { vps: 0, liquidity: 0, security_score: 100 },
  weights: { ...VibeEquityLedger.MULTIPLIERS },
});
let state = start();
let nextLineId = 1;
const stateSignal = createSignal();

function setState(next: ConsoleState) {
  state = next;
  stateSignal.emit();
}

/** Output and results of the console. They survive closing it and are cleared on sign-out. */
export const consoleState = {
  get: () => state,
  watch: stateSignal.watch,
  /** Adds messages above the existing ones, in the given order. */
  log(...messages: string[]) {
    const timestamp = new Date().toLocaleTimeString('en-ZA');
    setState({
      ...state,
      lines: [...messages.map((msg) => ({ id: nextLineId++, msg, timestamp })), ...state.lines],
    });
  },
  /** Copies the weights, because the ledger mutates them. */
  readWeights: () => setState({ ...state, weights: { ...VibeEquityLedger.MULTIPLIERS } }),
  setStats: (stats: ConsoleState['stats']) => setState({ ...state, stats }),
};
onSignOut(() => setState(start()));

export const useConsoleState = () =>
  useSyncExternalStore(consoleState.watch, consoleState.get, consoleState.get);
