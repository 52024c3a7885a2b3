import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';
import { HOUR_MS } from '../../core/time/time';
import { refusalText } from '../kit/refusal';
import { audienceCriteria, isInAudience } from '../ranking/audienceMatch';
import type { EventAudience, Insert, OwnProfile, RpcResult } from '../records';

export type AnswerType = 'single' | 'multi' | 'text';
/** A question as whoever is asked sees it. */
export type Survey = RpcResult<'next_survey'>[number];
/** One's own question with what came of it. */
export type OwnSurvey = Omit<RpcResult<'my_surveys'>[number], 'answers' | 'results'> & {
  /** How many people answered; null while that isn't told yet. */
  answers: number | null;
  /** The most frequent first. */
  results: SurveyResult[];
};
export interface SurveyResult {
  answer: string;
  votes: number;
}

export const SURVEY_COOLDOWN_HOURS = 20;
/** The device's, whoever answers on it. */
const LAST_SHOWN_KEY = 'survey:lastShownAt';

/** What is asked stands before strangers: the backend takes no links there. */
export const containsLink = (text: string) =>
  /https?:|www\.|[a-z0-9-]\.(com|net|org|info|biz|co|za|africa|joburg|durban|io|me|ly|gl|app|link|shop|online|site|xyz|top|ru|cn|uk)([^a-z]|$)/i.test(
    text,
  );

/** Whether a question is meant for this person; one that asks nothing of people is for everybody. */
export function audienceMatchesProfile(audience: unknown, person: Partial<OwnProfile>) {
  if (!audience || typeof audience !== 'object' || Array.isArray(audience)) return true;
  const eventAudience = audience as EventAudience;
  return !audienceCriteria(eventAudience).length || isInAudience(person, eventAudience);
}

/** The next question for the signed-in person; null when there is none, or the last one isn't long ago. */
export async function getNextSurvey(person: Partial<OwnProfile>): Promise<Survey | null | undefined> {
  const since = Date.now() - Number(await storage.get(LAST_SHOWN_KEY));
  if (since >= 0 && since < SURVEY_COOLDOWN_HOURS * HOUR_MS) return null;
  const surveys = await callRead('getNextSurvey', () => backendClient.rpc('next_survey'));
  return surveys && (surveys.find(({ audience }) => audienceMatchesProfile(audience, person)) ?? null);
}

/** Stores what somebody answers, or that they would rather not. "closed": it was paused or ended since it was shown. */
export async function submitSurveyResponse(
  surveyId: string,
  userId: string,
  answer: string[],
  { skipped = false } = {},
): Promise<'stored' | 'closed' | 'failed'> {
  let isClosed = false;
  const isStored = await callWrite('submitSurveyResponse', [
    async () => {
      const response = await backendClient
        .from('survey_responses')
        .upsert(
          { survey_id: surveyId, user_id: userId, answer, skipped },
          { onConflict: 'survey_id,user_id' },
        )
        .select('id');
      isClosed = refusalText(response.error) !== null;
      return response;
    },
  ]);
  if (!isStored) return isClosed ? 'closed' : 'failed';
  void storage.set(LAST_SHOWN_KEY, String(Date.now()));
  return 'stored';
}

type NewSurvey = Required<
  Pick<Insert<'surveys'>, 'id' | 'question' | 'answer_type' | 'options' | 'reward_xp' | 'expires_at'>
>;

/** Asks the community. The id is made here: a question that is sent again is asked once. */
export const createSurvey = (authorId: string, survey: NewSurvey) =>
  callWrite(
    'createSurvey',
    [
      () =>
        backendClient
          .from('surveys')
          .insert({ ...survey, author_id: authorId })
          .select('id'),
    ],
    { newId: survey.id },
  );

/** The signed-in person's questions, the newest first. */
export const listMySurveys = () =>
  callRead('listMySurveys', () => backendClient.rpc('my_surveys')) as Promise<OwnSurvey[] | undefined>;

export const setSurveyActive = (surveyId: string, isActive: boolean) =>
  callWrite('setSurveyActive', [
    () => backendClient.from('surveys').update({ is_active: isActive }).eq('id', surveyId).select('id'),
  ]);
