/*
 * Shows the time and the keys under a reply, and the short result of what they did. The words are
 * taken from the message only once it is done, and an empty text hides the keys for copying,
 * sharing and more. The acknowledgement and the late failure reporter belong to the footer and are
 * lent to the menu, which closes before its actions finish.
 */
import { Copy, Ellipsis, Share2, SmilePlus } from 'lucide-react';
import { type ReactNode, useContext, useRef, useState } from 'react';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { LazyReplyMenu } from '~/conversation/lazyParts';
import { useMessage } from '~/conversation/rows/Messages';
import { messageWords } from '~/conversation/rows/messageWords';
import { TurnStop } from '~/conversation/rows/WorkingIndicator';
import { MessagePlayKey } from '~/conversation/voice/reading/MessagePlayKey';
import { isAbort } from '~/core/model/apiError';
import { shareText } from '~/core/native/handOff';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { useTimedState } from '~/lib/clock';
import { copyText } from '~/lib/dom/copyText';
import { failureMs } from '~/lib/dom/visibility';
import { MessageKey } from './MessageKey';
import type { Ack } from './ReplyMenu';

/** Offers a text to other apps; false where neither the phone nor the browser can. */
async function share(text: string): Promise<boolean> {
  // The phone's own sharing goes first; the browser's is tried only if that reports false.
  if (await shareText(text)) return true;
  if (!navigator.share) return false;
  // Closing the browser's share sheet rejects with an abort, which counts as handled, so the
  // caller doesn't copy the text instead. Other rejections give false and lead to the copy.
  return navigator.share({ text }).then(() => true, isAbort);
}

/**
 * A success is read quickly; failures stay for failureMs instead.
 */
const copiedMs = 2_000;

interface ReplyFooterProps {
  time?: ReactNode;
  /** The reply has finished streaming. */
  done: boolean;
  /** Shows the key that stops the turn. */
  stop: boolean;
}

/** The time and the keys under a reply. */
export function ReplyFooter({ time, done, stop }: ReplyFooterProps) {
  const t = useTranslate();
  const { id, content } = useMessage();
  // May be null: then the reaction key is left out, while copying and sharing still work.
  const actions = useContext(ThreadActionsContext);
  const [ack, setAck] = useTimedState<Ack>(({ failed }) => (failed ? failureMs : copiedMs));
  const begin = useLateFailure();
  const [menu, setMenu] = useState(false);
  // The menu is anchored to this key.
  const more = useRef<HTMLButtonElement>(null);
  // Not computed while the reply streams: no key needs it yet.
  const text = done ? messageWords(content) : '';

  // Serves the copy key and is the fallback of sharing, so a failed share ends in a copy and its
  // acknowledgement.
  const copy = async () => {
    const copied = await copyText(text);
    setAck({ text: t(copied ? 'thread.copied' : 'thread.copyFailed'), failed: !copied });
  };
  return (
    <div className="msg-foot">
      {time}
      <MessagePlayKey />
      {stop && <TurnStop />}
      {text && (
        <>
          <MessageKey testId="reply-copy" label={t('thread.copyReply')} icon={<Copy />} onClick={copy} />
          <MessageKey
            testId="reply-share"
            label={t('thread.shareReply')}
            icon={<Share2 />}
            onClick={async () => (await share(text)) || copy()}
          />
        </>
      )}
      {done && actions && (
        <MessageKey
          testId="reply-react"
          label={t('thread.react.title')}
          icon={<SmilePlus />}
          onClick={() => actions.reactions.sheet.set(id)}
        />
      )}
      {text && (
        <MessageKey
          ref={more}
          testId="reply-more"
          label={t('thread.moreReply')}
          icon={<Ellipsis />}
          className={menu ? 'on' : undefined}
          aria-haspopup="menu"
          aria-expanded={menu}
          onClick={() => setMenu(!menu)}
        />
      )}
      {ack && (
        <span className={ack.failed ? 'msg-ack failed' : 'msg-ack'} role="status" data-testid="reply-ack">
          {ack.text}
        </span>
      )}
      {menu && <LazyReplyMenu anchor={more} text={text} onClose={() => setMenu(false)} onAck={setAck} begin={begin} />}
    </div>
  );
}
