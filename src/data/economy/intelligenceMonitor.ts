import { log } from '../../core/log';

export const IntelligenceMonitor = {
  async logSuccess(_name: string, _data?: unknown) {},
  async logFailure(name: string, error: unknown) {
    log.error(`[Intelligence] ${name} failed`, error);
  },
};
