import { APP_WEB_URL } from '../core/settings/settings';
import { tell } from '../core/tell';
import { openAddress } from '../core/text/openAddress';

/** Coins are bought on a page of their own. To be called within the tap: browsers block what opens later. */
export const openTopUp = (userId: string, failure: string) =>
  void openAddress(`${APP_WEB_URL}/buy-coins?uid=${userId}`).catch(() => tell(failure, 'error'));
