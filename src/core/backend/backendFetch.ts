import { NO_LINE } from './noLine';

/**
 * Only a browser's page can ask ahead of the app. An Android phone hands over what had come of an answer when its line broke as
 * if that were all of it, and of a packed one nothing: it would read as "there is none".
 */
export const backendFetch: typeof fetch = async (input, init) => {
  const answer = await fetch(input, init);
  const read = answer.text.bind(answer);
  answer.text = async () => {
    const text = await read();
    if (!text && answer.headers.get('content-type')?.includes('json')) throw new TypeError(NO_LINE);
    return text;
  };
  return answer;
};
