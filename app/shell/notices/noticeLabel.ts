import type { Notice } from '~/core/sessions/seen/noticeList';
import type { TextKey } from '~/i18n/runtime';

/** Why a notice shows, in few words. */
export function noticeLabel(t: (key: TextKey) => string, { kind, urgent, from, title }: Notice): string {
  if (kind === 'back') return t('notice.back');
  if (kind === 'news') return t('notice.news');
  if (kind === 'person') return from && from !== title ? from : t('notice.message');
  if (urgent) return t(kind === 'waiting' ? 'notice.needsYouWaiting' : 'notice.needsYou');
  return t(kind === 'waiting' ? 'notice.replyWaiting' : 'notice.newReply');
}

/** What the thread of a notice is called. */
export const noticeTitle = ({ title, session }: Pick<Notice, 'title' | 'session'>) => title || session.slice(0, 8);
