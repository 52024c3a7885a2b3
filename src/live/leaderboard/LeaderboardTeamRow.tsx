import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import { scoreColor } from '../../eventkit/scoreColor';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Pill } from '../../ui/Pill';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { LeaderboardTeam } from './rankTeams';

const MEDALS = ['🥇', '🥈', '🥉'];
const MAX_CHIPS = 4;

interface Props {
  team: LeaderboardTeam;
  rank: number;
  isOpen: boolean;
  onPress: () => void;
}

const judgeCountText = (count: number) =>
  count ? `${count} ${count === 1 ? 'judge' : 'judges'}` : 'not judged';

/** Team row that expands to its project and scores. */
export function LeaderboardTeamRow({ team, rank, isOpen, onPress }: Props) {
  const colors = useColors();
  const { name, submitted, project_title, avgScore, scoreCount } = team;
  const colour = scoreColor(avgScore);
  const ink = colour ? colors.ink(colour) : 'muted';
  const score = avgScore === null ? '—' : `${Math.round(avgScore)}%`;
  return (
    <View
      role="listitem"
      style={[
        styles.team,
        {
          backgroundColor: colors.surface,
          borderColor: rank <= MEDALS.length ? colors.tintLine : colors.edge,
        },
      ]}
    >
      <PressableScale
        accessibilityLabel={`${rank}. ${name}, ${score}, ${judgeCountText(scoreCount)}`}
        accessibilityState={{ expanded: isOpen }}
        scaleTo={0.98}
        onPress={onPress}
        style={styles.row}
      >
        <Text variant={rank <= MEDALS.length ? 'number' : 'row'} center style={styles.place}>
          {MEDALS[rank - 1] ?? `#${rank}`}
        </Text>
        <View style={styles.words}>
          <View style={styles.name}>
            <Text variant="row" numberOfLines={1} style={styles.shrink}>
              {name}
            </Text>
            {submitted && (
              <Text variant="small" color={colors.ink(colors.success)}>
                Submitted
              </Text>
            )}
          </View>
          {!!project_title && (
            <Text variant="caption" numberOfLines={1}>
              {project_title}
            </Text>
          )}
          {team.tech_stack.length > 0 && (
            <View style={styles.chips}>
              {[...new Set(team.tech_stack)].slice(0, MAX_CHIPS).map((tech) => (
                <View key={tech} style={[styles.chip, { backgroundColor: colors.fill }]}>
                  <Text variant="small" numberOfLines={1}>
                    {tech}
                  </Text>
                </View>
              ))}
            </View>
          )}
        </View>
        <View style={styles.score}>
          <Text variant="number" color={ink}>
            {score}
          </Text>
          <Text variant="small">{judgeCountText(scoreCount)}</Text>
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {isOpen && <TeamProject team={team} ink={ink} />}
    </View>
  );
}

function TeamProject({ team, ink }: { team: LeaderboardTeam; ink: string }) {
  const colors = useColors();
  const { project_desc, project_url, demo_url, byCategory } = team;
  const link = (label: string, icon: string, url: string | null) =>
    !!url && (
      <Pill
        label={label}
        icon={icon}
        role="link"
        onPress={() => void SecurityService.safeOpenURL(normalizeUrl(url))}
      />
    );
  return (
    <View style={[styles.project, { borderTopColor: colors.line }]}>
      {!!project_desc && <Text variant="cardBody">{project_desc}</Text>}
      {byCategory.length > 0 && (
        <View style={styles.categories}>
          <Text variant="over">SCORES BY CATEGORY</Text>
          {byCategory.map(({ category, percent }) => (
            <View key={category} style={styles.category}>
              <Text variant="cardBody" style={styles.words}>
                {category}
              </Text>
              <Text variant="row" color={ink}>{`${Math.round(percent)}%`}</Text>
            </View>
          ))}
        </View>
      )}
      {!!(project_url || demo_url) && (
        <View style={styles.chips}>
          {link('Repo', 'code', project_url)}
          {link('Demo', 'play-circle', demo_url)}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  team: { borderWidth: 1, borderRadius: RADIUS.glass },
  row: {
    minHeight: 66,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: ROW_GAP,
    borderRadius: RADIUS.glass,
  },
  place: { width: 28 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  name: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  shrink: { flexShrink: 1 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: SPACING.xs },
  chip: { maxWidth: '100%', borderRadius: 8, paddingHorizontal: 8, paddingVertical: 3 },
  score: { alignItems: 'flex-end' },
  project: { borderTopWidth: 1, marginHorizontal: ROW_GAP, paddingVertical: ROW_GAP, gap: ROW_GAP },
  categories: { gap: 6 },
  category: { flexDirection: 'row', gap: ROW_GAP },
});
