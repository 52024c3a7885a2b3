/*
 * Builds the parts of an invitation: a code from the user id, a link with that code, and a text
 * with that link.
 */
import { APP_WEB_URL, MICROBLOG_URL } from '../../core/settings/settings';

/**
 * Drops the hyphens before cutting, so "ab12-cd34-ef56" gives "AB12CD34". Without an id, a fixed
 * code is returned.
 */
export const generateReferralCode = (userId?: string | null) =>
  userId ? userId.replaceAll('-', '').slice(0, 8).toUpperCase() : 'YOLV0000';

export const referralLinkOf = (code: string) => `${APP_WEB_URL}/join?ref=${code}`;

export const referralText = (username: string | null | undefined, link: string) =>
  [
    `@${username || 'me'} invited you to Dav Orozo 🎉`,
    'Join the app where South Africa yolvs — discover events, connect with Ravazu & live the culture.',
    link,
  ].join('\n\n');

/** Returns a link that shares the text; null if no microblog is configured. */
export const microblogShareLink = (text: string, compose = MICROBLOG_URL) =>
  compose ? `${compose}?text=${encodeURIComponent(text)}` : null;
