import { APP_WEB_URL } from '../core/settings/settings';
import { openUrl } from '../core/text/openUrl';
import { showToast } from '../core/toast';

/** Opens the website's coin shop. Call it synchronously in the tap handler: browsers block later popups. */
export const openCoinShop = (userId: string, failure: string) =>
  void openUrl(`${APP_WEB_URL}/buy-coins?uid=${userId}`).catch(() => showToast(failure, 'error'));
