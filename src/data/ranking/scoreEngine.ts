import { computeVibeScore } from '../progress/computeVibeScore';
import { diversify } from './diversify';
import { eventScore, reRank, trendScore } from './eventScore';

export const ScoreEngine = { eventScore, heatScore: trendScore, reRank, diversify, computeVibeScore };
