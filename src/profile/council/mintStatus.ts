import { EconomyConfig } from '../../data/economy/economyConfig';

export interface MintStatus {
  totalSupply: number;
  phase: number;
  /** Supply at which the next phase starts. */
  nextHalving: number;
  /** In percent. */
  burnRate: number;
}

/** Returns the minting phase for a total supply. */
export function mintStatusOf(totalSupply: number): MintStatus {
  const { halving_interval_equity, vibe_burn_rate } = EconomyConfig.sovereign_mint_params;
  const phase = Math.floor(totalSupply / halving_interval_equity) + 1;
  return { totalSupply, phase, nextHalving: phase * halving_interval_equity, burnRate: vibe_burn_rate * 100 };
}
