import { CornerUpRight, GitBranch, Pencil, RotateCcw, SmilePlus, X } from 'lucide-react';
import { useState } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { type OwnMessage, useAnswerContext } from '~/conversation/AnswerContext';
import { ForwardSheet } from '~/conversation/lazyParts';
import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import { useTranslate } from '~/i18n/runtime';
import { failureMs } from '~/lib/dom/visibility';
import { useTimedState } from '~/lib/useTimedState';
import { MessageKey } from './MessageKey';

const resetMs = 3_000;

/** The keys of the user's newest message: cancel, and for one with words also edit and move. */
function NewestKeys({ message }: { message: OwnMessage }) {
  const t = useTranslate();
  const { session = '', retract, move, fill, markTakenBack } = useAnswerContext();
  const [moving, setMoving] = useState(false);
  const [running, setRunning] = useState<'cancel' | 'edit'>();
  const [sure, setSure] = useTimedState<true>(resetMs);
  const [error, setError] = useTimedState<string>(failureMs);

  const takeBack = async (why: 'cancel' | 'edit') => {
    if (running || !retract) return;
    setSure();
    setError();
    setRunning(why);
    const failure = await retract(message);
    setRunning(undefined);
    if (failure) setError(failure);
    else if (why === 'edit') {
      fill?.(message.text);
      markTakenBack?.();
      focusComposer();
    }
  };
  return (
    <>
      <MessageKey
        testId="my-cancel"
        label={t(sure ? 'composer.cancelSure' : 'composer.cancelIt')}
        icon={<X />}
        className={sure ? 'sure danger' : 'danger'}
        disabled={running !== undefined}
        aria-busy={running === 'cancel' || undefined}
        onClick={() => (sure ? takeBack('cancel') : setSure(true))}
      >
        {sure && t('composer.cancelSure')}
      </MessageKey>
      {message.text && (
        <MessageKey
          testId="my-edit"
          label={t('composer.editIt')}
          icon={<Pencil />}
          disabled={running !== undefined}
          aria-busy={running === 'edit' || undefined}
          onClick={() => takeBack('edit')}
        />
      )}
      {message.text && move && (
        <MessageKey
          testId="my-move"
          label={t('composer.moveIt')}
          icon={<CornerUpRight />}
          disabled={running !== undefined || !message.id}
          onClick={() => setMoving(true)}
        />
      )}
      {(running || error) && (
        <span className={error ? 'msg-ack failed' : 'msg-ack'} role="status">
          {error ?? t('composer.stopping')}
        </span>
      )}
      {move && moving && (
        <ForwardSheet
          from={session}
          words={message.text}
          pick={(to) => move(message, to)}
          onClose={() => setMoving(false)}
        />
      )}
    </>
  );
}

/** The keys of an earlier message: edit it as a new one, or branch from it. */
function EarlierKeys({ id, text }: { id: string; text: string }) {
  const t = useTranslate();
  const { setReplyingTo, fill } = useAnswerContext();
  const editAgain = (branch: boolean) => {
    setReplyingTo?.(branch ? { id, text, branch: 'before' } : null);
    // A branch brings its text along.
    if (!branch) fill?.(text);
    focusComposer();
  };
  return (
    <>
      <MessageKey
        testId="my-edit-again"
        label={t('composer.editAgain')}
        icon={<RotateCcw />}
        onClick={() => editAgain(false)}
      />
      {setReplyingTo && (
        <MessageKey
          testId="my-branch"
          label={t('composer.branchHere')}
          icon={<GitBranch />}
          onClick={() => editAgain(true)}
        />
      )}
    </>
  );
}

/** The keys under a message of the user. */
export function OwnMessageKeys({ id, text }: { id: string; text: string }) {
  const t = useTranslate();
  const { retracted, peer, shell, mine, optimistic, send } = useMessageCustom();
  const { retract, canBranch, fill, react, setReactingOn } = useAnswerContext();
  const isNewest = mine && retract;
  const isEarlier = !isNewest && !optimistic && text !== '' && canBranch && fill;
  const canReact = !optimistic && react && setReactingOn;
  if (retracted || peer || shell || !(isNewest || isEarlier || canReact)) return null;
  return (
    <div className="msg-foot my-keys" data-testid="my-keys">
      {isNewest && <NewestKeys message={send ? { sendId: send.id, text } : { id, text }} />}
      {isEarlier && <EarlierKeys id={id} text={text} />}
      {canReact && (
        <MessageKey
          testId="my-react"
          label={t('thread.react.title')}
          icon={<SmilePlus />}
          onClick={() => setReactingOn(id)}
        />
      )}
    </div>
  );
}
