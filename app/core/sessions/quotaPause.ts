import { formatDate, type Translate } from '~/i18n/runtime';
import type { SessionRow } from './sessionRow';

/** The status text for a thread that waits for its agent's usage limit to reset. */
export function quotaPauseText(t: Translate, { state, resets_at: at }: NonNullable<SessionRow['quota']>): string {
  if (state === 'resuming') return t('thread.quotaResuming');
  return t('thread.quotaPaused', { time: formatDate((at ?? 0) * 1_000, { hour: 'numeric', minute: '2-digit' }) });
}
