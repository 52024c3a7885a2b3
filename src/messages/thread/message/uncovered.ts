import { createKeyed, useKeyed } from '../../../core/store/keyed';
import { forgetWithPerson } from '../../../core/store/personal';

/** The photos of strangers that were looked at, by message. */
export const uncovered = createKeyed(false);
forgetWithPerson(uncovered.clear);

export const useUncovered = (messageId: string) => useKeyed(uncovered, messageId);
