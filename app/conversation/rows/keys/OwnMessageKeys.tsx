/*
 * Chooses and runs the keys under the user's own message. Rows that were taken back, came from a
 * peer or ran a shell command get none. For the others, the row item decides: a row marked as mine
 * gets keys to cancel, edit or move, an older one with words gets keys to rewrite or branch if the
 * chat has an agent, and a message that is no longer a pending send can get a reaction. Cancelling
 * takes two presses, and the question between them is kept in the store on the thread's actions,
 * not in the component.
 */
import { CornerUpRight, GitBranch, Pencil, RotateCcw, SmilePlus, X } from 'lucide-react';
import { useContext, useEffect, useState } from 'react';
import { ThreadActionsContext, useParticipants, useThreadActions } from '~/conversation/actions/context';
import type { OwnMessage, ThreadActions } from '~/conversation/actions/ThreadActions';
import { LazyForwardSheet } from '~/conversation/lazyParts';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { isPhoneSession } from '~/core/model/ids';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { collapseSpaces } from '~/lib/text';
import { MessageKey } from './MessageKey';

/**
 * How long the question of the cancel key stands before it is withdrawn.
 */
const resetMs = 3_000;

/** The keys of the user's newest message: cancel, and for one with words also edit and move. */
function NewestKeys({ message }: { message: OwnMessage }) {
  const t = useTranslate();
  const actions = useThreadActions();
  const { isRoom } = useParticipants();
  // The forward sheet needs this because only the words are passed to it: a photo with words can't
  // go to a new chat, which would get the words alone.
  const hasMedia = useMessage().content.some(({ type }) => type === 'media');
  const [moving, setMoving] = useState(false);
  // Names the action under way, so that the keys wait together but only the pressed one is marked
  // busy.
  const [running, setRunning] = useState<'cancel' | 'edit'>();
  // The server may join the lines of a message.
  const words = collapseSpaces(message.text);
  // Both sides are collapsed, so "a\nb" asked about before the server joins the lines still
  // matches "a b" after. A message without words asks with an empty string, so only undefined can
  // mean that nothing is asked.
  const sure = useStore(actions.askedToCancel, (asked) => asked === words);
  const ask = (text?: string) => actions.askedToCancel.set(text);
  useEffect(
    () => (sure ? afterVisible(resetMs, () => actions.askedToCancel.set(undefined)) : undefined),
    [actions, sure],
  );
  const [error, setError] = useTimedState<string>(failureMs);

  // Both actions resolve to a failure text, and an empty one means success. The question and the
  // last error are cleared first, so neither stays beside the new attempt.
  const takeBack = async (why: 'cancel' | 'edit') => {
    if (running) return;
    ask();
    setError();
    setRunning(why);
    const failure = await (why === 'edit' ? actions.changeOwn(message) : actions.retract(message));
    setRunning(undefined);
    if (failure) setError(failure);
  };
  const cancelLabel = isRoom
    ? t(sure ? 'thread.unsend.confirm' : 'thread.unsend.action')
    : t(sure ? 'composer.cancelSure' : 'composer.cancelIt');
  return (
    <>
      <MessageKey
        testId="my-cancel"
        data-sure={sure || undefined}
        label={cancelLabel}
        icon={<X />}
        className={sure ? 'sure danger' : 'danger'}
        waits={running !== undefined}
        aria-busy={running === 'cancel' || undefined}
        onClick={() => (sure ? takeBack('cancel') : ask(words))}
      >
        {sure && cancelLabel}
      </MessageKey>
      {message.text && (
        <MessageKey
          testId="my-edit"
          label={t('composer.editIt')}
          icon={<Pencil />}
          waits={running !== undefined}
          aria-busy={running === 'edit' || undefined}
          onClick={() => takeBack('edit')}
        />
      )}
      {message.text && (
        <MessageKey
          testId="my-move"
          label={t('composer.moveIt')}
          icon={<CornerUpRight />}
          disabled={!message.id}
          waits={running !== undefined}
          onClick={() => setMoving(true)}
        />
      )}
      {((running && !isRoom) || error) && (
        <span className={error ? 'msg-ack failed' : 'msg-ack'} role="status">
          {error ?? t('composer.stopping')}
        </span>
      )}
      {moving && (
        <LazyForwardSheet
          from={actions.session}
          words={message.text}
          pick={(to, followed) => actions.move(message, to, followed)}
          hasMedia={hasMedia}
          onClose={() => setMoving(false)}
        />
      )}
    </>
  );
}

/** The keys of an earlier message: edit it as a new one, or branch from it. */
function EarlierKeys({ id, text }: { id: string; text: string }) {
  const t = useTranslate();
  const actions = useThreadActions();
  return (
    <>
      <MessageKey
        testId="my-edit-again"
        label={t('composer.editAgain')}
        icon={<RotateCcw />}
        onClick={() => actions.writeAnew(text)}
      />
      <MessageKey
        testId="my-branch"
        label={t('composer.branchHere')}
        icon={<GitBranch />}
        onClick={() => actions.replyTo({ id, text, branch: 'before' })}
      />
    </>
  );
}

/**
 * Apart from OwnMessageKeys because the store hook below needs actions that exist, and a hook
 * can't follow an early return.
 */
function Keys({ id, text, actions }: { id: string; text: string; actions: ThreadActions }) {
  const t = useTranslate();
  const { message, mine, send } = useRowItem();
  const quoted = message?.reply_to;
  // A pending send brings its own quote. For a delivered message it is rebuilt from the server's,
  // but only if that has an id; a missing text becomes empty.
  const replyTo = send?.replyTo ?? (quoted?.id ? { ...quoted, id: quoted.id, text: quoted.text ?? '' } : undefined);
  const { hasAgent } = useStore(actions.with);
  const isEarlier = !mine && !send && text !== '' && hasAgent;
  // Of the sends still pending, only the one marked as mine has keys.
  if (send && !mine) return null;
  return (
    <div className="msg-foot my-keys" data-testid="my-keys">
      {mine && actions.canWrite && !isPhoneSession(actions.session) && (
        <NewestKeys message={{ ...(send ? { sendId: send.id } : { id }), text, replyTo }} />
      )}
      {isEarlier && <EarlierKeys id={id} text={text} />}
      {!send && (
        <MessageKey
          testId="my-react"
          label={t('thread.react.title')}
          icon={<SmilePlus />}
          onClick={() => actions.reactions.sheet.set(id)}
        />
      )}
    </div>
  );
}

/** The keys under a message of the user. */
export function OwnMessageKeys({ id, text }: { id: string; text: string }) {
  // Without a provider this is null, and the row then shows no keys.
  const actions = useContext(ThreadActionsContext);
  const { message, retracted } = useRowItem();
  if (!actions || retracted || message?.peer || message?.shell) return null;
  return <Keys id={id} text={text} actions={actions} />;
}
