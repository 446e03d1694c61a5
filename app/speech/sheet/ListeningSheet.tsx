/*
 * Wraps the speech sheet for use outside a thread's page: it looks up the shown reply, supplies
 * the way to open its thread, and adds the listening knobs and their error as extra content.
 */
import { useEffect } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import { OrgListenKnobs } from '~/speech/listen/ListenSheet';
import { listenErrors } from '~/speech/listen/OrgListenStore';
import { useOrgListen } from '~/speech/listen/useOrgListen';
import { useOpenThread, useShownReply } from '~/speech/player/useShownReply';
import { SpeechSheet } from './SpeechSheet';

/** The speech sheet as the home page opens it, with the knobs of notes and documents too. Import it lazily. */
export function ListeningSheet({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  // With false, a kept reply is ignored, and the session is an empty string when nothing is live
  // or just finished.
  const { session, title, knownTitle } = useShownReply(false);
  const openThread = useOpenThread();
  const { error } = useOrgListen();
  useEffect(listenErrors.show, []);
  const open = () => {
    onClose();
    // Passes knownTitle, because title may be a fallback text such as the one for nothing playing.
    openThread(session, knownTitle);
  };
  const notesKnobs = (
    <fieldset className="sheet-group notes-knobs" aria-label={t('listen.notesKnobs')}>
      <h3 className="knobs-head">{t('listen.notesKnobs')}</h3>
      {error && <Note failed>{error}</Note>}
      <OrgListenKnobs />
    </fieldset>
  );
  return (
    <SpeechSheet
      title={title}
      session={session || null}
      inHere={false}
      replayOf={session || undefined}
      onOpen={open}
      onClose={onClose}
      extra={notesKnobs}
    />
  );
}
