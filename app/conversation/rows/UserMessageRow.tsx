import { useState } from 'react';
import { MessageParts } from '~/conversation/kit/MessageParts';
import { useMessage } from '~/conversation/kit/Messages';
import { userPartRenderers } from '~/conversation/parts/partRenderers';
import { ReactionsRow } from '~/conversation/reactions/ReactionsRow';
import { useLongPressReact } from '~/conversation/reactions/useLongPressReact';
import { groupMessageParts } from '~/conversation/timeline/partGroups';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { useTranslate } from '~/i18n/runtime';
import { messageWords } from './keys/messageWords';
import { OwnMessageKeys } from './keys/OwnMessageKeys';
import { MessageRow } from './MessageRow';
import { type MailFold, readMailFold } from './mailFold';
import { CommandChip, PeerNote, ReadMark, ShellBlock } from './marks';
import { ReplyQuote } from './ReplyQuote';
import { SendingMarks } from './SendingMarks';

interface MailFoldKeyProps {
  mail: MailFold;
  open: boolean;
  onToggle: () => void;
}

function MailFoldKey({ mail, open, onToggle }: MailFoldKeyProps) {
  const t = useTranslate();
  return (
    <button type="button" className="mail-fold" data-testid="mail-fold" aria-expanded={open} onClick={onToggle}>
      <span className="mail-fold-head">✉ {t('thread.mailFrom', { name: mail.from })}</span>
      {!open && mail.gist && <span className="mail-fold-gist">{mail.gist}</span>}
    </button>
  );
}

/** A message of the user, or one that another person or a mail brought into the thread. */
export function UserMessageRow() {
  const t = useTranslate();
  const { id, content } = useMessage();
  const { message, mine, retracted, send } = useRowItem();
  const { peer, shell } = message ?? {};
  const [mailOpen, setMailOpen] = useState(false);
  const longPress = useLongPressReact(!send);
  const text = messageWords(content);
  const mail = shell ? undefined : readMailFold(text);
  const states = { peer, retracted, mine, shell, mail };
  const names = Object.entries(states).flatMap(([name, applies]) => (applies ? [name] : []));

  return (
    <MessageRow
      className={['user', ...names].join(' ')}
      by={peer?.name ?? t('thread.reply.you')}
      reply={!send && !retracted && text ? { id, text, name: peer?.name } : undefined}
    >
      <PeerNote />
      <div className="bubble" {...longPress}>
        <ReplyQuote />
        <CommandChip />
        {mail && <MailFoldKey mail={mail} open={mailOpen} onToggle={() => setMailOpen(!mailOpen)} />}
        {shell && <ShellBlock />}
        {!shell && (!mail || mailOpen) && <MessageParts group={groupMessageParts} renderers={userPartRenderers} />}
        <SendingMarks />
      </div>
      <ReadMark />
      {!send && <ReactionsRow />}
      <OwnMessageKeys id={id} text={text} />
    </MessageRow>
  );
}
