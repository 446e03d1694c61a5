import { useState } from 'react';
import { retryFiles } from '~/conversation/thread/actions/waitingSends';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { NewChatRequest } from '~/core/sessions/drafts/newChatChoices';
import { newChatAgentLabel } from '~/core/sessions/newChat';
import { discardSend, type PendingSend, pendingSends } from '~/core/thread/sends';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { useFollow } from '~/shell/notices/useFollow';
import { Key } from '~/shell/ui/Key';
import { failureNews, sendFirstMessage, startedWay } from './send/startChat';

interface NotStartedMessageProps {
  send: PendingSend;
  chat: NewChatRequest;
  showStatus: (text: string) => void;
}

/** A message that began no chat, with whom it is for. It is sent again to the same. */
function NotStartedMessage({ send, chat, showStatus }: NotStartedMessageProps) {
  const t = useTranslate();
  const follow = useFollow();
  const { id, text, error, unanswered } = send;
  const { person } = chat.choices;
  const { words, files } = splitSharedFiles(text);
  const retry = async () => {
    if (retryFiles(newChatDraftKey, id)) return;
    const followed = follow();
    try {
      const started = await sendFirstMessage(text, chat, { showStatus }, { replaces: id });
      if (started) followed.goTo(startedWay(started));
    } catch (failure) {
      followed.tellIfLeft(failureNews(text, chat, failure));
    }
  };
  return (
    <li>
      <small>{person ? `${t('newChat.to')} ${person.name}` : dotted(chat.where, newChatAgentLabel(chat.agent))}</small>
      <p className="not-started-words">{words || files.join(', ')}</p>
      {send.state === 'sending' ? (
        <p className="send-state" role="status">
          {t('thread.sending')}
        </p>
      ) : (
        <div className="send-state failed" role="alert">
          <span>{(unanswered ? t('thread.maybeSent') : error) || t('thread.notSent')}</span>
          <Key onClick={retry}>{t('common.retry')}</Key>
          <Key look="quiet" onClick={() => discardSend(newChatDraftKey, id)}>
            {t('thread.discard')}
          </Key>
        </div>
      )}
    </li>
  );
}

/**
 * The messages that began no chat and could not return to the box, since another one stands there or they may have
 * arrived, and those that were on their way when the screen opened.
 */
export function NotStarted({ showStatus }: { showStatus: (text: string) => void }) {
  const t = useTranslate();
  const sends = useStore(pendingSends(newChatDraftKey));
  const [shown, show] = useState(() => sends.map(({ id }) => id));
  const failed = sends.filter(({ id, state }) => state === 'failed' && !shown.includes(id));
  // They stay while they are sent again.
  if (failed.length) show([...shown, ...failed.map(({ id }) => id)]);
  const rows = sends.flatMap((send) => (send.chat && shown.includes(send.id) ? { send, chat: send.chat } : []));
  if (!rows.length) return null;
  return (
    <ul className="not-started" aria-label={t('newChat.notStarted')} data-testid="not-started">
      {rows.map(({ send, chat }) => (
        <NotStartedMessage key={send.id} send={send} chat={chat} showStatus={showStatus} />
      ))}
    </ul>
  );
}
