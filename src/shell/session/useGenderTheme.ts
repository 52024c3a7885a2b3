import { useEffect, useEffectEvent, useRef } from 'react';
import { genderKey } from '../../core/text/gender';
import { findThemeById, ROYAL_OBSIDIAN, useTheme } from '../../theme';
import { useAuth } from './useAuth';

/**
 * Applies the color group of the user's gender when the profile loads or the gender changes. Users choose a
 * theme within the group, or Royal Obsidian; until then, the current colors stay.
 */
export function useGenderTheme() {
  const { profile } = useAuth();
  const { gender, changeTheme, ready } = useTheme();
  const group = profile && (genderKey(profile.gender) ?? 'non_binary');
  const lastGroup = useRef('');
  const applyGroup = useEffectEvent(() => {
    // Reset on sign-out, because signing in again isn't a change of gender.
    if (!group) lastGroup.current = '';
    if (!ready || !group) return;
    const isFirst = !lastGroup.current.startsWith(`${profile.id} `);
    const isChanged = lastGroup.current !== `${profile.id} ${group}`;
    lastGroup.current = `${profile.id} ${group}`;
    const isForEverybody = !profile.theme_id || profile.theme_id === ROYAL_OBSIDIAN.id;
    if (!isChanged || group === gender || (isFirst && isForEverybody)) return;
    const savedTheme = findThemeById(profile.theme_id);
    changeTheme(group, savedTheme?.gender === group ? savedTheme.index : 0);
  });
  useEffect(() => applyGroup(), [group, ready]);
}
