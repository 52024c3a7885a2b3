import { APP_WEB_URL } from '../core/settings/settings';
import { openUrl } from '../core/text/openUrl';
import { showToast } from '../core/toast';

/** Coins are bought on a page of their own. To be called within the tap: browsers block what opens later. */
export const openCoinShop = (userId: string, failure: string) =>
  void openUrl(`${APP_WEB_URL}/buy-coins?uid=${userId}`).catch(() => showToast(failure, 'error'));
