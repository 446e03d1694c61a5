/*
 * Puts together what the rows and question cards of a thread can call: the single-message
 * operations, sending a failed message again, handling held messages, and answering questions.
 * Most calls go straight to the server, and their errors end up as a failed note. Answers also
 * update the question in the thread's view, which later steps read again to decide what to show.
 */
import { focusComposerSoon } from '~/composer/composerBox';
import type { AnswerOperations } from '~/conversation/AnswerContext';
import { releaseHeldSends, runSessionNow, stopSession } from '~/core/api/conversations/conversations';
import { errorText } from '~/core/net/apiError';
import { type AnswerResult, answerQuestion, type Reply } from '~/core/thread/answers';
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

  /** Sends an answer and shows the next question. */
  const sendAnswer = async (asked: Approval, reply: Reply): Promise<AnswerResult> => {
    const result = await answerQuestion(session, asked, reply);
    // Undefined means that the result says nothing about a next question, so the card stays. This
    // must come before the check below, which looks at the card now in the view.
    if (result.next !== undefined) thread.setApproval(result.next);
    // Without its card, the error has no other place.
    if (result.error && thread.view.get().approval?.key !== result.key) fail(result.error);
    return result;
  };

  return {
    ...messageOperations(deps),
    session,
    canBranch: isAgentThread,
    canEditOwn: deps.isRoom,
    ownAgent: deps.ownAgent,
    // Goes through `sendMessage` again with the stored text and reply target, and `replaces` names
    // the failed send. Does nothing if that send is no longer there.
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
        // Three outcomes: no longer held clears the note, a busy session gives a plain note, and
        // any other reason is shown with its text. The thread is refreshed after each of them, but
        // not when the request throws.
        const { held, why } = await runSessionNow({ session });
        if (!held) showNote(null);
        else if (why === 'busy') showNote({ text: translate('thread.runNowStill') });
        else showNote({ text: translate('thread.runNowFailed', { why }) });
        thread.refresh();
      } catch (error) {
        fail(translate('thread.runNowFailed', { why: errorText(error) }));
      }
    },
    answer: sendAnswer,
    async decline(approval, message, typeInstead) {
      const result = await sendAnswer(approval, { decline: message });
      // The composer gets the focus only when the decline went through and no further question has
      // taken the card's place.
      if (!result.error && typeInstead && !thread.view.get().approval) focusComposerSoon();
      return result;
    },
  };
}
