import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showToast } from '../../core/toast';
import { REEL_REPORT_REASONS, type ReelReportReason, reportReel } from '../../data/reels/reelReports';
import { MediaViewer } from '../../eventkit/media/MediaViewer';
import { openReport, openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { IconButton } from '../../ui/IconButton';
import { showMenu } from '../../ui/overlay/prompts';
import { Sheet } from '../../ui/overlay/Sheet';
import type { PhotoWallItem } from './photoWall';

interface Props {
  photos: readonly PhotoWallItem[];
  /** Index of the tapped photo. */
  openIndex: number | null;
  onClose: () => void;
}

/** Full-screen viewer for the photo wall. */
export function PhotoWallViewer({ photos, openIndex, onClose }: Props) {
  const { top, bottom } = useSafeAreaInsets();
  const { user } = useAuth();
  const report = async ({ kind, id }: NonNullable<PhotoWallItem['report']>) => {
    if (!user) return void openSignIn();
    if (kind !== 'reel') return void openReport(kind, id);
    const reason = await showMenu({
      title: 'Report Reel',
      message: 'Why are you reporting this?',
      items: [...REEL_REPORT_REASONS],
    });
    if (!reason) return;
    if (await reportReel(id, user.id, reason as ReelReportReason))
      showToast('Thanks. Report submitted.', 'success');
    else showToast('Could not submit report. Try again.', 'error');
  };
  return (
    <Sheet
      kind="full"
      visible={openIndex !== null && photos.length > 0}
      label="Photos from Zuzez"
      header={null}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      <View style={styles.ground}>
        <MediaViewer
          fillsParent
          media={photos.map(({ media_url }) => ({ url: media_url, type: 'image' }))}
          initialIndex={openIndex ?? 0}
          resizeMode="contain"
          bleeds={{ top, bottom }}
          topEnd={(index) => {
            const reportTarget = photos[index]?.report;
            return (
              <>
                {reportTarget && (
                  <IconButton
                    kind="scrim"
                    icon="flag"
                    label="Report this photo"
                    onPress={() => void report(reportTarget)}
                  />
                )}
                <IconButton kind="scrim" icon="x" label="Close photos" onPress={onClose} />
              </>
            );
          }}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ ground: { flex: 1, backgroundColor: '#000000' } });
