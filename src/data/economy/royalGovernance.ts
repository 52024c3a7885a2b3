import { backendClient } from '../../core/backend/backendClient';
import { callRead, refusalText } from '../../core/backend/requests';
import { log } from '../../core/log';

export type CouncilVote = 'yes' | 'no';

interface Proposal {
  proposal_title: string;
  proposal_description: string;
  equity_reward: number;
  strategic_value: string;
}

export const CANNED_PROPOSALS: readonly Proposal[] = [
  {
    proposal_title: 'Amapiano Royalty Tax Rebate',
    proposal_description:
      'Reduce treasury cuts from ticket sales of music category events by 2% to incentivize local artist gigs.',
    equity_reward: 100,
    strategic_value: 'Fosters grassroots growth in the local music economy.',
  },
  {
    proposal_title: 'Sovereign DJ Backing Fund',
    proposal_description:
      'Initialize a communal pool of 50,000 Voru-Equity to subsidize sound gear rentals for emerging talent.',
    equity_reward: 150,
    strategic_value: 'Empowers new artists and improves acoustic production values.',
  },
  {
    proposal_title: 'Decentralized Ticket Fair-Play',
    proposal_description:
      'Impose a maximum resale markup cap of 15% on the peer-to-peer secondary market ticket trading.',
    equity_reward: 80,
    strategic_value: 'Combats scalping and keeps event access fair for the community.',
  },
];

/** Proposals and votes of the council. The database weights votes by Voru Score and allows one per person. */
export const RoyalGovernance = {
  MIN_EQUITY_FOR_VOTE: 500,

  /** Returns the open proposals, newest first, with the user's own vote; undefined if the request fails. */
  getOpenProposals: () =>
    callRead('RoyalGovernance.getOpenProposals', () =>
      backendClient
        .from('governance_proposals')
        .select('id, title, description, governance_votes(vote)')
        .eq('status', 'voting_open')
        .order('created_at', { ascending: false })
        .order('id'),
    ),

  /** Throws an error with a message for the voter if the vote is rejected. */
  async castRoyalVote(user_id: string, proposal_id: string, vote: CouncilVote): Promise<true> {
    const { error } = await backendClient.from('governance_votes').insert({ user_id, proposal_id, vote });
    if (!error) return true;
    log.error('RoyalGovernance.castRoyalVote', error);
    if (error.code === '23505') throw new Error('You have already voted on this decree.');
    // An error without a code means that the backend wasn't reached.
    throw new Error(
      refusalText(error) ??
        (error.code ? error.message : 'Your vote was not recorded. Check your connection and try again.'),
    );
  },

  /** Submits a random built-in proposal. The database checks the permission. */
  async generateAutonomousProposal(): Promise<Proposal | null> {
    const proposal = CANNED_PROPOSALS[Math.floor(Math.random() * CANNED_PROPOSALS.length)];
    const { error } = await backendClient.from('governance_proposals').insert({
      title: proposal.proposal_title,
      description: proposal.proposal_description,
      status: 'voting_open',
      created_at: new Date().toISOString(),
    });
    if (!error) return proposal;
    log.error('Governance', `Proposal failed: ${error.message}`);
    return null;
  },
};
