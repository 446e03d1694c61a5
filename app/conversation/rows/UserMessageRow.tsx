/*
 * Renders a user-side message: the bubble with its quote, command, shell output or mail, and
 * around it the notes, reactions and keys. The small parts read the current row from context, so
 * they work only inside a message row. `UserMessageRow` derives the plain words once and bases the
 * mail fold, the reply target and the keys on them. A message still being sent has neither
 * reactions nor a reply target.
 */
import { useContext, useState } from 'react';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { MessageParts, userPartRenderers } from '~/conversation/parts/MessageParts';
import { Output } from '~/conversation/parts/work';
import { ReactionsRow } from '~/conversation/reactions/ReactionsRow';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { OwnMessageKeys } from './keys/OwnMessageKeys';
import { MessageRow, PeerNote, ReplyQuote } from './MessageRow';
import { useMessage, useRowItem } from './Messages';
import { type MailFold, messageWords, readMailFold, typedText } from './messageWords';
import { SendingMarks } from './SendingMarks';

const longPressMs = 450;

/**
 * Looks at the ancestors too, so a press on an icon or a word inside a button or link counts as a
 * press on that control.
 */
const isControl = (target: Element) => target.closest('a, button, [role="button"], input, textarea') !== null;

/** Handlers for a bubble whose long press opens the reaction sheet; none when disabled. */
function useLongPressReact(enabled: boolean) {
  // The id is read here and set on the shared `sheet` store, which tells the sheet which message
  // to open for.
  const { id } = useMessage();
  const actions = useContext(ThreadActionsContext);
  const open = () => {
    // Holding a finger on text can also select it, and that selection would stay behind the sheet.
    getSelection()?.removeAllRanges();
    actions?.reactions.sheet.set(id);
  };
  // Without an `open` handler, as for a disabled row or a thread without actions, the hook gets
  // undefined. The hook itself is still called on every render, as React requires.
  return useLongPress(enabled && actions ? open : undefined, {
    ms: longPressMs,
    vibrationMs: 20,
    ignores: isControl,
    shared: true,
  });
}

/** The command that a message ran. */
function CommandChip() {
  // A command without a text of its own is shown as its whole record in JSON, so the chip is not
  // blank.
  const command = useRowItem().message?.command;
  return command ? (
    <code className="command-chip">{showDirectionMarks(command.text ?? JSON.stringify(command))}</code>
  ) : null;
}

/** A shell command of the user with what it printed. */
function ShellBlock() {
  const t = useTranslate();
  const shell = useRowItem().message?.shell;
  if (!shell) return null;
  const { command, stdout, stderr } = shell;
  // Either stream being present marks the end, even as an empty string. With `stdout` as '' and no
  // `stderr`, the block says that there was no output; with both undefined, it says that the
  // command is running.
  const ended = stdout !== undefined || stderr !== undefined;
  return (
    <div className="shell-block">
      <code>! {showDirectionMarks(command)}</code>
      {stdout && <Output text={stdout} />}
      {stderr && <Output text={stderr} failed />}
      {!ended && <p className="hint">{t('thread.shellRunning')}</p>}
      {ended && !stdout && !stderr && <p className="hint">{t('thread.shellNoOutput')}</p>}
    </div>
  );
}

/** Says who has read a message of the user, or that it was taken back. */
function ReadMark() {
  const t = useTranslate();
  const { retracted, readBy = [] } = useRowItem();
  // Comes before the readers, so a message that was read and then taken back shows only that it
  // was taken back.
  if (retracted) return <p className="retracted-mark">{t('composer.takenBack')}</p>;
  if (!readBy.length) return null;
  return (
    <p className="read-mark" data-testid="read-mark">
      {readBy.length === 1
        ? t('thread.readBy.one', { name: readBy[0] })
        : t('thread.readBy.many', { n: readBy.length, names: formatItems(readBy) })}
    </p>
  );
}

interface MailFoldKeyProps {
  mail: MailFold;
  open: boolean;
  onToggle: () => void;
}

/**
 * The fold state belongs to the row, since it also decides whether the message's parts are
 * rendered. The gist shows only while folded.
 */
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
  const { message, mine, retracted, send, inRoom } = useRowItem();
  const { peer, shell } = message ?? {};
  const [mailOpen, setMailOpen] = useState(false);
  const longPress = useLongPressReact(!send);
  const text = messageWords(content);
  // Shell messages and rows in a room are never folded as mail, whatever their words look like.
  const mail = shell || inRoom ? undefined : readMailFold(text);
  /** It was taken back with its words. */
  const isGone = retracted && content.every((part) => part.type === 'text' && !part.text);
  // The keys of this object become class names on the row, so renaming one also changes what the
  // styles match.
  const states = { peer, retracted, mine, shell, mail };
  // Keeps the names whose value is truthy: a message with a peer and a mail gets `user peer mail`.
  const names = Object.entries(states).flatMap(([name, applies]) => (applies ? [name] : []));

  // A swipe can reply only to a message that has been sent, was not taken back and has words. For
  // the user's own message the target's name is undefined, and the strip then uses its heading
  // without a name.
  return (
    <MessageRow
      className={['user', ...names].join(' ')}
      by={peer?.name ?? t('thread.reply.you')}
      reply={!send && !retracted && text ? { id, text, name: peer?.name } : undefined}
    >
      <PeerNote />
      {!isGone && (
        <div className="bubble" {...longPress}>
          <ReplyQuote />
          <CommandChip />
          {mail && <MailFoldKey mail={mail} open={mailOpen} onToggle={() => setMailOpen(!mailOpen)} />}
          {shell && <ShellBlock />}
          {!shell && (!mail || mailOpen) && <MessageParts renderers={userPartRenderers} />}
          <SendingMarks />
        </div>
      )}
      <ReadMark />
      {!send && <ReactionsRow />}
      <OwnMessageKeys id={id} text={typedText(text, message?.command?.text)} />
    </MessageRow>
  );
}
