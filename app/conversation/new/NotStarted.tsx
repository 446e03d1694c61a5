import { useEffect, useState } from 'react';
import { canRetry } from '~/composer/attach/arrivals';
import { discardFailed } from '~/conversation/actions/discardFailed';
import type { NewChatChoices, NewChatRequest } from '~/core/model/newChatChoices';
import { baseName, splitSharedFiles } from '~/core/model/sharedFiles';
import { unsentNews } from '~/core/notices/lateNews';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { stepOf } from '~/core/sessions/sends/echoes';
import {
  choicesOf,
  discardSend,
  type PendingSend,
  pendingSends,
  returnToBox,
  takeUpFailed,
} from '~/core/sessions/sends/sends';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { afterVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { useFollow } from '~/shell/notices/useFollow';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Key } from '~/shell/ui/Key';
import { newChatLabel } from './label';
import { sendFirstMessage, startedWay } from './send/startChat';

interface NotStartedProps {
  showStatus: (status: StatusNote | null) => void;
}

/** Returns a function that sends a message again, to the same as before. */
function useRetry(showStatus: NotStartedProps['showStatus']) {
  const follow = useFollow();
  return async (id: string, text: string, chat: NewChatRequest) => {
    const followed = follow();
    showStatus(null);
    try {
      const deps = { showStatus: (step: string) => showStatus({ text: step }) };
      const started = await sendFirstMessage(text, chat, deps, { replaces: id });
      if (!started) return;
      showStatus(null);
      // A text to a person needs no word when it has arrived.
      const isWanted = !chat.choices.person || followed.isAwaited();
      const replace = boxOf(newChatDraftKey).isBlank();
      if (isWanted) followed.goTo({ ...startedWay(started), replace });
    } catch (error) {
      showStatus(null);
      followed.tellIfLeft(unsentNews(newChatDraftKey, { text, chat }, error));
    }
  };
}

interface NotStartedMessageProps extends NotStartedProps {
  send: PendingSend;
  choices: NewChatChoices;
}

/** A message that began no chat, with whom and what it is for. */
function NotStartedMessage({ send, choices, showStatus }: NotStartedMessageProps) {
  const t = useTranslate();
  const retry = useRetry(showStatus);
  const { id, text, error, chat, waitsFor } = send;
  const { words, files } = splitSharedFiles(text);
  const step = stepOf(send);
  const cancel = () => {
    discardSend(newChatDraftKey, id);
    returnToBox(newChatDraftKey, send);
  };
  const why = error || (chat && t(step === 'unknown' ? 'thread.maybeSent' : 'thread.notSent'));
  return (
    <li>
      <small>{newChatLabel(choices, t, chat)}</small>
      {words && <p className="not-started-words">{words}</p>}
      {files.length > 0 && <p className="not-started-words">{formatItems(files.map(baseName))}</p>}
      {step === 'waiting' || step === 'sending' ? (
        <p className="send-state" role="status">
          {waitsFor?.length ? t('composer.sendingFile', { name: formatItems(waitsFor) }) : t('thread.sending')}
          {step === 'waiting' && (
            <Key look="quiet" onClick={cancel}>
              {t('common.cancel')}
            </Key>
          )}
        </p>
      ) : (
        <div className={classNames('send-state', why && 'failed')} role={why && 'alert'}>
          {why && <span>{why}</span>}
          {chat && canRetry(send) ? (
            <Key onClick={() => void retry(id, text, chat)}>{t('common.retry')}</Key>
          ) : (
            <Key onClick={() => takeUpFailed(newChatDraftKey, id)}>{t('composer.check.edit')}</Key>
          )}
          <Key look="quiet" onClick={() => discardFailed(newChatDraftKey, id, showStatus)}>
            {t('thread.discard')}
          </Key>
        </div>
      )}
    </li>
  );
}

/** By then, most chats have opened and show their message themselves. */
const slowMs = 1_000;

/**
 * The messages that began no chat and could not return to the box, since another one stands there or they may have
 * arrived, and those that take long, so that the words are always in sight.
 */
export function NotStarted(props: NotStartedProps) {
  const t = useTranslate();
  const sends = useStore(pendingSends(newChatDraftKey));
  const [shown, show] = useState(() => sends.map(({ id }) => id));
  // One that waits for its files does so in sight, too.
  const isStuck = ({ state, waitsFor }: PendingSend) => state === 'failed' || Boolean(waitsFor?.length);
  const stuck = sends.filter((send) => isStuck(send) && !shown.includes(send.id));
  // They stay while they are sent again.
  if (stuck.length) show([...shown, ...stuck.map(({ id }) => id)]);
  const newest = sends.at(-1)?.id;
  useEffect(() => {
    if (newest) return afterVisible(slowMs, () => show((ids) => [...ids, newest]));
  }, [newest]);
  const rows = sends.flatMap((send) => {
    const choices = (send.chat || send.state === 'failed') && choicesOf(send);
    return choices && shown.includes(send.id) ? { send, choices } : [];
  });
  if (!rows.length) return null;
  return (
    <ul className="not-started" aria-label={t('newChat.notStarted')} data-testid="not-started">
      {rows.map(({ send, choices }) => (
        <NotStartedMessage key={send.id} {...props} send={send} choices={choices} />
      ))}
    </ul>
  );
}
