import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { onSignOut } from '../../core/store/userSession';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';

interface ConsoleState {
  /** The newest first. */
  lines: readonly { id: number; msg: string; timestamp: string }[];
  stats: { vps: number; liquidity: number; security_score: number };
  /** What each action weighs. */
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

/** What the console has written and worked out; it outlives the closed console, until somebody else signs in. */
export const consoleState = {
  get: () => state,
  watch: stateSignal.watch,
  /** Several at once stand in the order given, above all before. */
  log(...messages: string[]) {
    const timestamp = new Date().toLocaleTimeString('en-ZA');
    setState({
      ...state,
      lines: [...messages.map((msg) => ({ id: nextLineId++, msg, timestamp })), ...state.lines],
    });
  },
  /** Copies the weights, which the ledger changes in place. */
  readWeights: () => setState({ ...state, weights: { ...VibeEquityLedger.MULTIPLIERS } }),
  setStats: (stats: ConsoleState['stats']) => setState({ ...state, stats }),
};
onSignOut(() => setState(start()));

export const useConsoleState = () =>
  useSyncExternalStore(consoleState.watch, consoleState.get, consoleState.get);
