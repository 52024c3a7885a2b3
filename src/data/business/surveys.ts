import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';
import { HOUR_MS } from '../../core/time/time';
import { audienceCriteria, isInAudience } from '../ranking/audienceMatch';
import type { EventAudience, Insert, OwnProfile, RpcResult } from '../records';

export type SurveyAnswerType = 'single' | 'multi' | 'text';
/** A survey question as respondents see it. */
export type Survey = RpcResult<'next_survey'>[number];
/** The user's own survey with its results. */
export type OwnSurvey = Omit<RpcResult<'my_surveys'>[number], 'answers' | 'results'> & {
  /** Number of respondents; null while the results are hidden. */
  answers: number | null;
  /** Sorted by votes, highest first. */
  results: SurveyResult[];
};
export interface SurveyResult {
  answer: string;
  votes: number;
}

export const SURVEY_COOLDOWN_HOURS = 20;
/** The cooldown applies per device, not per user. */
const LAST_SHOWN_KEY = 'survey:lastShownAt';

/**
 * Returns whether a text contains a link. The backend rejects links in surveys, because strangers read them.
 */
export const containsLink = (text: string) =>
  /https?:|www\.|[a-z0-9-]\.(com|net|org|info|biz|co|za|africa|joburg|durban|io|me|ly|gl|app|link|shop|online|site|xyz|top|ru|cn|uk)([^a-z]|$)/i.test(
    text,
  );

/** Returns whether a survey targets this person. Surveys without criteria target everyone. */
export function audienceMatchesProfile(audience: unknown, person: Partial<OwnProfile>) {
  if (!audience || typeof audience !== 'object' || Array.isArray(audience)) return true;
  const eventAudience = audience as EventAudience;
  return !audienceCriteria(eventAudience).length || isInAudience(person, eventAudience);
}

/** Returns the next survey for the signed-in user; null if there is none or the cooldown is still running. */
export async function getNextSurvey(person: Partial<OwnProfile>): Promise<Survey | null | undefined> {
  const since = Date.now() - Number(await storage.get(LAST_SHOWN_KEY));
  if (since >= 0 && since < SURVEY_COOLDOWN_HOURS * HOUR_MS) return null;
  const surveys = await callRead('getNextSurvey', () => backendClient.rpc('next_survey'));
  return surveys && (surveys.find(({ audience }) => audienceMatchesProfile(audience, person)) ?? null);
}

/** Stores an answer or a skip. Returns "closed" if the survey was paused or has ended. */
export async function submitSurveyResponse(
  surveyId: string,
  userId: string,
  answer: string[],
  { skipped = false } = {},
): Promise<'stored' | 'closed' | 'failed'> {
  const { isStored, reason } = await callStore('submitSurveyResponse', () =>
    backendClient
      .from('survey_responses')
      .upsert({ survey_id: surveyId, user_id: userId, answer, skipped }, { onConflict: 'survey_id,user_id' })
      .select('id'),
  );
  if (!isStored) return reason ? 'closed' : 'failed';
  void storage.set(LAST_SHOWN_KEY, String(Date.now()));
  return 'stored';
}

type NewSurvey = Required<
  Pick<Insert<'surveys'>, 'id' | 'question' | 'answer_type' | 'options' | 'reward_xp' | 'expires_at'>
>;

/** Creates a survey. Its client-generated ID prevents duplicates on retry. */
export const createSurvey = (authorId: string, survey: NewSurvey) =>
  callWrite(
    'createSurvey',
    () =>
      backendClient
        .from('surveys')
        .insert({ ...survey, author_id: authorId })
        .select('id'),
    { newId: survey.id },
  );

/** Returns the signed-in user's surveys, newest first. */
export const listMySurveys = () =>
  callRead('listMySurveys', () => backendClient.rpc('my_surveys')) as Promise<OwnSurvey[] | undefined>;

export const setSurveyActive = (surveyId: string, isActive: boolean) =>
  callWrite('setSurveyActive', () =>
    backendClient.from('surveys').update({ is_active: isActive }).eq('id', surveyId).select('id'),
  );
