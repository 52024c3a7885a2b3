import { useEffect, useEffectEvent, useRef } from 'react';
import { genderKey } from '../../core/text/gender';
import { findThemeById, useTheme } from '../../theme';
import { useAuth } from './useAuth';

/**
 * The app's colours are of the group of the person's gender: from when their row arrives, and when they change it. Within
 * the group they choose. Who has not chosen yet, as after the sign-up, keeps the colours that are there.
 */
export function useThemeOfGender() {
  const { profile } = useAuth();
  const { gender, changeTheme, ready } = useTheme();
  const group = profile && (genderKey(profile.gender) ?? 'non_binary');
  const seen = useRef('');
  const follow = useEffectEvent(() => {
    // Whoever signs in again is no one whose gender has changed.
    if (!group) seen.current = '';
    if (!ready || !group) return;
    const isFirst = !seen.current.startsWith(`${profile.id} `);
    seen.current = `${profile.id} ${group}`;
    if (group === gender || (isFirst && !profile.theme_id)) return;
    const chosen = findThemeById(profile.theme_id);
    changeTheme(group, chosen?.gender === group ? chosen.index : 0);
  });
  useEffect(() => follow(), [group, gender, ready]);
}
