/*
 * Derives the thread view's options from the page's shared model, the launch options and the kind
 * of session. It reads the page context, so it works only inside a thread page.
 */
import type { ViewOptions } from '~/conversation/kit/runtime';
import { useLaunchOptions } from '~/conversation/voice/useThreadVoice';
import { usePhoneMediaNote } from '~/core/phone/companion/media';
import { phoneFileRefOfFile } from '~/core/phone/files';
import { isLocalChat, isPhoneSession } from '~/core/sessions/ids';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useNewsRelay } from '~/news/newsRelay';
import { useThreadPage } from './pageContext';

/** The text box's placeholder, if it differs from the default. */
function placeholderOf(t: Translate, row: SessionRow | undefined, closed: boolean): string | undefined {
  if (isRoom(row)) {
    // Takes the first word of the contact's name: " Mia Berg " gives "Mia". A missing or blank
    // name gives an empty string and so the anonymous text.
    const [name] = (row?.contact?.name ?? '').trim().split(/\s+/);
    return name ? t('thread.roomPlaceholder', { name }) : t('thread.roomPlaceholderAnon');
  }
  // Comes before the closed check, so a frozen thread names its host even when it is also closed.
  if (row?.frozen?.host) return t('thread.frozen.placeholder', { host: row.frozen.host });
  return closed ? t('thread.closedPlaceholder') : undefined;
}

/** The options of the thread view for the page's thread. */
export function useViewOptions(): ViewOptions {
  const t = useTranslate();
  const { session, row, title, closed, sealed, newChatTo } = useThreadPage();
  const attachBlocked = usePhoneMediaNote(session);
  const launch = useLaunchOptions();
  const toTeam = useNewsRelay(session);
  // The launch options are spread first, so the fields below override them. For the placeholder,
  // the team relay wins over sealed, and sealed over the row's own text.
  return {
    ...launch,
    readOnly: isLocalChat(session),
    slashFor: { session },
    shareFrom: { session, title },
    newChatTo: launch.docked ? undefined : newChatTo,
    toPerson: isRoom(row) && !sealed ? row?.contact?.name || title || 'someone' : undefined,
    attachBlocked,
    keepFile: isPhoneSession(session) ? phoneFileRefOfFile : undefined,
    placeholder: toTeam ? t('composer.toTeam') : sealed ? undefined : placeholderOf(t, row, closed),
  };
}
