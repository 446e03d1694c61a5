import type { ViewOptions } from '~/conversation/kit/runtime';
import { isLocalChat } from '~/core/sessions/ids';
import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useThreadPage } from './pageContext';

/** What the empty text box says, where it is not the usual text. */
function placeholderOf(t: Translate, row: SessionRow | undefined, closed: boolean): string | undefined {
  if (isRoom(row)) {
    const [name] = (row?.contact?.name ?? '').trim().split(/\s+/);
    return name ? t('thread.roomPlaceholder', { name }) : t('thread.roomPlaceholderAnon');
  }
  if (row?.frozen?.host) return t('thread.frozen.placeholder', { host: row.frozen.host });
  return closed ? t('thread.closedPlaceholder') : undefined;
}

/** The options of the thread view for the page's thread. */
export function useViewOptions(): ViewOptions {
  const t = useTranslate();
  const { session, row, closed } = useThreadPage();
  return { readOnly: isLocalChat(session), placeholder: placeholderOf(t, row, closed) };
}
