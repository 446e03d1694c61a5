import { focusComposerSoon } from '~/composer/composerBox';
import type { AnswerOperations, AnswerResult } from '~/conversation/AnswerContext';
import {
  type AnswerBody,
  releaseHeldSends,
  runSessionNow,
  sendSessionAnswer,
  stopSession,
} from '~/core/api/conversations/conversations';
import { errorText } from '~/core/net/apiError';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/pairing/serverBase';
import type { Approval } from '~/core/thread/messageTypes';
import { dropFailed, findSend } from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';
import { messageOperations } from './messageOperations';
import { sendMessage } from './sendMessage';
import type { ThreadDeps } from './threadDeps';

/** The operations that the rows and question cards of one thread can call. */
export function threadOperations(deps: ThreadDeps, isAgentThread: boolean): AnswerOperations {
  const { session, thread, showNote } = deps;
  const fail = (text: string) => showNote({ text, failed: true });
  const showError = (error: unknown) => fail(errorText(error));

  /** Sends an answer and shows the next question. If the question changed meanwhile, the user chooses again. */
  const sendAnswer = async (asked: Approval, body: Omit<AnswerBody, 'session' | 'key'>): Promise<AnswerResult> => {
    const server = threadServer(session) ?? currentServerBase();
    const result = await sendSessionAnswer({ session, key: asked.key, ...body }, server);
    if (!result.ok && !result.changed) return { error: result.error, key: asked.key };
    const next = result.ok ? result.res.approval : result.approval;
    thread.setApproval(next);
    return result.ok ? { error: '', key: '' } : { error: translate('thread.questionChanged'), key: next?.key ?? '' };
  };

  return {
    ...messageOperations(deps),
    session,
    canBranch: isAgentThread,
    canEditOwn: deps.isRoom,
    ownAgent: deps.ownAgent,
    retry(id) {
      const send = findSend(session, id);
      if (!send) return;
      const { text, replyTo, fromChip, spoken } = send;
      void sendMessage(deps, text, { replyTo, fromChip, spoken, replaces: id });
    },
    discard: (id) => dropFailed(session, id),
    sendNow: () => void stopSession({ session, speech: 'keep' }).catch(showError),
    releaseHeld: () => void releaseHeldSends({ session }).catch(showError),
    async runNowHeld() {
      try {
        const { held, why } = await runSessionNow({ session });
        if (!held) showNote(null);
        else if (why === 'busy') showNote({ text: translate('thread.runNowStill') });
        else showNote({ text: translate('thread.runNowFailed', { why }) });
        thread.refresh();
      } catch (error) {
        fail(translate('thread.runNowFailed', { why: errorText(error) }));
      }
    },
    answer: (approval, choice) =>
      sendAnswer(
        approval,
        Array.isArray(choice) ? { answers: choice, request_id: approval.id || undefined } : { choice },
      ),
    async decline(approval, message, typeInstead) {
      const result = await sendAnswer(approval, { request_id: approval.id || undefined, decision: 'deny', message });
      if (!result.error && typeInstead && !thread.view.get().approval) focusComposerSoon();
      return result;
    },
  };
}
