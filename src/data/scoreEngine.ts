import { computeVibeScore } from './computeVibeScore';
import { diversify } from './diversify';
import { eventScore, heatScore, reRank } from './eventScore';

export const ScoreEngine = { eventScore, heatScore, reRank, diversify, computeVibeScore };
