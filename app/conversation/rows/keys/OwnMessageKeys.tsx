import { CornerUpRight, GitBranch, Pencil, RotateCcw, SmilePlus, X } from 'lucide-react';
import { useState } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { type OwnMessage, useAnswerContext } from '~/conversation/AnswerContext';
import { MoveSheet } from '~/conversation/move/MoveSheet';
import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/useTimedState';
import { MessageKey } from './MessageKey';

const sureMs = 3_000;

/** For the newest message of the user: taking it back, for good or to write it anew. */
function NewestKeys({ message }: { message: OwnMessage }) {
  const t = useTranslate();
  const { session = '', retract, move, fill, markTakenBack } = useAnswerContext();
  const [moving, setMoving] = useState(false);
  const [running, setRunning] = useState<'cancel' | 'edit'>();
  const [sure, setSure] = useTimedState<true>(sureMs);
  const [error, setError] = useTimedState<string>(sureMs);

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
      <MessageKey
        testId="my-edit"
        label={t('composer.editIt')}
        icon={<Pencil />}
        disabled={running !== undefined}
        aria-busy={running === 'edit' || undefined}
        onClick={() => takeBack('edit')}
      />
      {move && (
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
        <MoveSheet
          from={session}
          words={message.text}
          onPick={(to) => move(message, to)}
          onClose={() => setMoving(false)}
        />
      )}
    </>
  );
}

/** For an earlier one: going on from it another way. */
function EarlierKeys({ id, text }: { id: string; text: string }) {
  const t = useTranslate();
  const { setReplyingTo, fill } = useAnswerContext();
  const writeAnew = (branch: boolean) => {
    setReplyingTo?.(branch ? { id, text, branch: 'before' } : null);
    fill?.(text);
    focusComposer();
  };
  return (
    <>
      <MessageKey
        testId="my-edit-again"
        label={t('composer.editAgain')}
        icon={<RotateCcw />}
        onClick={() => writeAnew(false)}
      />
      {setReplyingTo && (
        <MessageKey
          testId="my-branch"
          label={t('composer.branchHere')}
          icon={<GitBranch />}
          onClick={() => writeAnew(true)}
        />
      )}
    </>
  );
}

/** What users can do with a message of their own. */
export function OwnMessageKeys({ id, text }: { id: string; text: string }) {
  const t = useTranslate();
  const { retracted, peer, shell, mine, optimistic, send } = useMessageCustom();
  const { retract, canBranch, fill, react, setReactingOn } = useAnswerContext();
  const isNewest = mine && retract;
  const isEarlier = !isNewest && !optimistic && canBranch && fill;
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
