/*
 * Defines the console's buttons as data and runs them through one shared path. A component passes
 * an entry of CONSOLE_ACTIONS to `run`, which marks its flag as busy, logs the opening line,
 * awaits the action and logs either its lines or its failure. Output goes to the shared
 * consoleState, while the busy flags belong to the component that uses the hook. Rebalancing has
 * its own path, without a flag.
 */
import { useState } from 'react';
import { messageOf } from '../../core/text/mask';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';
import { consoleState } from './consoleState';
import { NeuralMesh } from './simulations/neuralMesh';
import { OOS } from './simulations/oos';
import { SaturationSimulator } from './simulations/saturationSimulator';

export interface ConsoleAction {
  label: string;
  icon: string;
  color: string;
  /** A thick border instead of a tinted background. */
  framed?: boolean;
  /** Actions with the same flag can't run at the same time. */
  flag: 'audit' | 'simulation' | 'singularity' | 'coronation';
  first: string;
  /**
   * The error message is appended directly, so the text needs its own separator at the end.
   */
  failure: string;
  /** Returns the lines to log, topmost first. */
  run: () => Promise<string[]>;
}

/**
 * The tiny addition keeps halves rounding up despite floating-point errors. A stability of 0.975
 * shows as 98%.
 */
const toPercent = (part: number) => `${Math.round(part * 100 + 1e-9)}%`;

export const CONSOLE_ACTIONS: readonly ConsoleAction[] = [
  {
    label: 'EXECUTE SUPREME AUDIT',
    icon: 'zap',
    color: '#f5c518',
    flag: 'audit',
    first: '>>> Initiating 32M Token PhD Audit...',
    failure: '!!! AUDIT FAILURE: ',
    // The stats change only after the audit has succeeded, so a failed audit leaves the earlier
    // figures in place.
    async run() {
      const { status } = await OOS.runOrganizationalAudit();
      consoleState.setStats({ vps: 1240, liquidity: 89.4, security_score: 99.9 });
      return [`>>> ${status}`];
    },
  },
  {
    label: 'SIMULATE 1M RAVAZU',
    icon: 'users',
    color: '#ef4444',
    flag: 'simulation',
    first: '>>> Spawning 1,000,000 Virtual Ravazu...',
    failure: '!!! SIMULATION FAILED: ',
    async run() {
      const result = await SaturationSimulator.runEconomicStressTest(1_000_000);
      return [
        `>>> Simulation Complete. Stability: ${toPercent(result.stability_rating)}`,
        `>>> Oracle Note: ${result.simulation_outcome}`,
      ];
    },
  },
  {
    label: 'LAUNCH MARKET SANDBOX',
    icon: 'activity',
    color: '#8b5cf6',
    flag: 'simulation',
    first: ">>> Launching Virtual Market Sandbox: 'ZA Summer Strike'...",
    failure: '!!! SANDBOX CRASH: ',
    async run() {
      const result = await SaturationSimulator.simulateMarketLaunch('ZA Summer Strike');
      return [
        `>>> Launch Success Prob: ${toPercent(result.hype_score)}`,
        `>>> DECREE: ${result.strategic_decree}`,
      ];
    },
  },
  {
    label: 'INITIATE SINGULARITY',
    icon: 'cpu',
    color: '#ffffff',
    framed: true,
    flag: 'singularity',
    first: '>>> !!! INITIATING TECHNICAL SINGULARITY PROTOCOL !!!',
    failure: '!!! SINGULARITY CRITICAL FAILURE: ',
    // The first 100 characters of the manifest include its line breaks, so this one log entry
    // spans several lines.
    async run() {
      const { text } = await NeuralMesh.initiateTechnicalSingularity();
      return ['>>> SINGULARITY ACHIEVED. ALL NODES HARMONIZED.', `>>> Manifest: ${text.slice(0, 100)}...`];
    },
  },
  {
    label: 'PERFORM CORONATION',
    icon: 'award',
    color: '#f5c518',
    flag: 'coronation',
    first: '>>> !!! INITIATING TECHNICAL CORONATION !!!',
    failure: '!!! CORONATION FAILURE: ',
    async run() {
      const { final_decree } = await NeuralMesh.performCoronation();
      return [
        '>>> CORONATION SUCCESS. PLATFORM IS NOW SOVEREIGN.',
        `>>> SOVEREIGN DECREE: ${final_decree || 'Long live the Kingdom.'}`,
      ];
    },
  },
];

/** Runs the simulations and logs their results. */
export function useConsoleActions() {
  // A list, because actions with different flags may overlap.
  const [busy, setBusy] = useState<readonly ConsoleAction['flag'][]>([]);
  return {
    busy,
    // This records the flag but doesn't refuse one that is already busy, so the caller has to
    // check `busy` before it starts an action.
    async run({ flag, first, failure, run }: ConsoleAction) {
      // The updater form works on the latest list, so overlapping actions don't overwrite each
      // other's flags.
      setBusy((now) => [...now, flag]);
      consoleState.log(first);
      try {
        consoleState.log(...(await run()));
      } catch (error) {
        // Catching the error here lets the code go on to release the flag below. Otherwise the
        // action would stay busy after a failure.
        consoleState.log(failure + messageOf(error));
      }
      setBusy((now) => now.filter((busyFlag) => busyFlag !== flag));
    },
    async rebalance() {
      consoleState.log('>>> Governor initiating Economic Audit...');
      await VibeEquityLedger.runEconomicAudit();
      // The weights are read after the audit has finished, so that changes it made are included.
      consoleState.readWeights();
      consoleState.log('>>> Inflation re-balanced by PhD Brain.');
    },
  };
}
