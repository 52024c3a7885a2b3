import { useEffect, useEffectEvent, useRef } from 'react';
import { genderKey } from '../../core/text/gender';
import { findThemeById, useTheme } from '../../theme';
import { useAuth } from './useAuth';

/**
 * The app's colours are of the group of the person's gender: from when their row arrives, and when they change it. Within
 * the group they choose. Who has not chosen yet, as after the sign-up, keeps the colours that are there.
 */
export function useGenderTheme() {
  const { profile } = useAuth();
  const { gender, changeTheme, ready } = useTheme();
  const group = profile && (genderKey(profile.gender) ?? 'non_binary');
  const lastGroup = useRef('');
  const applyGroup = useEffectEvent(() => {
    // Whoever signs in again is no one whose gender has changed.
    if (!group) lastGroup.current = '';
    if (!ready || !group) return;
    const isFirst = !lastGroup.current.startsWith(`${profile.id} `);
    lastGroup.current = `${profile.id} ${group}`;
    if (group === gender || (isFirst && !profile.theme_id)) return;
    const savedTheme = findThemeById(profile.theme_id);
    changeTheme(group, savedTheme?.gender === group ? savedTheme.index : 0);
  });
  useEffect(() => applyGroup(), [group, gender, ready]);
}
