import { eventTable, type NewRow } from '../../kit/eventTable';
import type { Row, Update } from '../../records';

export type ContestTeam = Row<'event_teams'>;
export type JudgeScore = Row<'event_judge_scores'>;

/** Omits the team leader's ID, which clients may not read. */
const TEAM_COLUMNS =
  'id, event_id, name, project_title, project_desc, project_url, demo_url, tech_stack, members, submitted, submitted_at, score, judge_notes, created_at';
const teams = eventTable('event_teams', [['score', { ascending: false, nullsFirst: false }], ['name']], {
  columns: TEAM_COLUMNS,
});

/** Manages the teams of a contest and their projects. */
export const HackTeamManager = {
  ...teams,
  submitProject: (id: string, project: Update<'event_teams'>) =>
    teams.update(id, { ...project, submitted: true, submitted_at: new Date().toISOString() }),
  setScore: (id: string, score: number, judgeNotes = '') =>
    teams.update(id, { score, judge_notes: judgeNotes }),

  /** Returns the teams that have a score, best first. */
  async getLeaderboard(eventId: string): Promise<(ContestTeam & { position: number })[] | undefined> {
    const all = await teams.list(eventId);
    return all?.filter(({ score }) => score !== null).map((team, at) => ({ ...team, position: at + 1 }));
  },
};

export interface ParticipantAverage {
  participant_id: string | null;
  name: string | null;
  average: number;
  count: number;
  position: number;
}

/** Returns the average score of each participant, best first. */
export function averageByParticipant(
  scores: readonly Pick<JudgeScore, 'participant_id' | 'participant_name' | 'score'>[],
): ParticipantAverage[] {
  const groups = new Map<string | null, typeof scores>();
  for (const score of scores)
    groups.set(score.participant_id, [...(groups.get(score.participant_id) ?? []), score]);
  return [...groups]
    .map(([participant_id, participantScores]) => {
      const total = participantScores.reduce((sum, { score }) => sum + score, 0);
      return {
        participant_id,
        name: participantScores[0].participant_name,
        average: Math.round((total * 100) / participantScores.length) / 100,
        count: participantScores.length,
      };
    })
    .sort((a, b) => b.average - a.average)
    .map((score, index) => ({ ...score, position: index + 1 }));
}

const scores = eventTable('event_judge_scores', [['created_at', { ascending: false }]], { isFinal: true });

/** Manages judge scores. Only the event's team can read them. */
export const JudgeScoreManager = {
  list: (eventId: string, participantId?: string) =>
    scores.list(eventId, participantId ? { participant_id: participantId } : {}),
  submit: (eventId: string, score: NewRow<'event_judge_scores'>) => scores.create(eventId, score),
  delete: scores.delete,
  getParticipantAverages: async (eventId: string) => {
    const all = await scores.list(eventId);
    return all && averageByParticipant(all);
  },
};
