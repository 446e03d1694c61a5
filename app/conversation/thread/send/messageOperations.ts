/*
 * Acts on single messages of a thread by calling the server and then updating the timeline, the
 * status note or the page. Taking back, undoing and moving share one step that retracts on the
 * server and then marks the message in the thread. Undo knows only a text, so it first has to find
 * the message, among the pending sends or the echoed messages. Errors are caught here and returned
 * as text instead of being thrown.
 */
import type { AnswerOperations, OwnMessage } from '~/conversation/AnswerContext';
import { forwardMessage, reactToMessage, retractMessage, unsendMessage } from '~/core/api/conversations/conversations';
import { threadPath } from '~/core/links/threadPath';
import { errorText } from '~/core/net/apiError';
import { sessionTitle } from '~/core/sessions/knownSessions';
import { pruneSends, userSends } from '~/core/thread/echoes';
import { messageText } from '~/core/thread/messages';
import { pendingSends } from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';
import { collapseSpaces } from '~/lib/text';
import { sleep } from '~/lib/time';
import type { ThreadDeps } from './threadDeps';

type MessageOperations = Pick<AnswerOperations, 'retract' | 'undo' | 'move' | 'forward' | 'react' | 'unsend'>;

/** A chat with people echoes a message once the network has it. */
const echoTries = 25;
/**
 * With 25 tries this makes a wait of about 5 seconds at most, not counting the lookups.
 */
const echoPauseMs = 200;

/** The operations on single messages of a thread. Each resolves to an error text, which is empty on success. */
export function messageOperations(deps: ThreadDeps): MessageOperations {
  const { session, thread, isRoom, showNote } = deps;
  const fail = (text: string) => showNote({ text, failed: true });

  // Marks the message only after the server has answered. If the request throws, the timeline
  // stays as it was, and the caller turns the error into a text.
  const takeBack = async ({ id, sendId, text }: OwnMessage) => {
    const answer = await retractMessage({ session, id, text });
    thread.markRetracted({ id, sendId });
    return answer;
  };

  // Looks for the newest message of the user with this text, ignoring differences in spacing. A
  // pending send is preferred and yields only a `sendId`; an echoed message yields its `id`. With
  // no match the result has neither, just the text.
  const findOwnMessage = (text: string): OwnMessage => {
    const { messages, retracted } = thread.view.get();
    const isSameText = (other: string) => collapseSpaces(other) === collapseSpaces(text);
    // Pending sends are first pruned against the user messages in the view, so that one already
    // echoed is found below under its message id.
    const sends = pruneSends(pendingSends(session).get(), userSends(messages));
    const send = sends.findLast((one) => isSameText(one.text) && !one.takenBack && !one.aside);
    if (send) return { sendId: send.id, text };
    const echoed = messages.findLast(
      (one) => one.role === 'user' && !one.retracted && !retracted.has(one.id) && isSameText(messageText(one)),
    );
    return { id: echoed?.id, text };
  };

  // Polls until the text is found with a message id. While a matching send is still pending there
  // is a `sendId` but no `id`, so the wait goes on.
  const findEcho = async (text: string): Promise<string | undefined> => {
    for (let tries = 0; tries < echoTries; tries += 1) {
      const { id } = findOwnMessage(text);
      if (id) return id;
      await sleep(echoPauseMs);
    }
    return undefined;
  };

  const retract = async (message: OwnMessage): Promise<string> => {
    try {
      const { why, interrupted } = await takeBack(message);
      const isWorthNoting = why && !interrupted && why !== 'not working';
      // Passing null clears the note that was showing, so a retraction with nothing to tell leaves
      // no older note behind.
      showNote(isWorthNoting ? { text: translate('thread.takenBack', { why }) } : null);
      return '';
    } catch (error) {
      return errorText(error);
    }
  };

  const unsend = async (id: string): Promise<string> => {
    try {
      await unsendMessage({ session, id });
      deps.hideMessage(id);
      return '';
    } catch (error) {
      const why = errorText(error);
      fail(translate('thread.markFailed', { why }));
      return why;
    }
  };

  return {
    retract,
    unsend: isRoom ? unsend : undefined,

    // In a room this waits for the echo, because unsending needs a message id. Without an echo in
    // time, and in an agent thread at once, it retracts by whatever `findOwnMessage` gives.
    async undo(text) {
      const echo = isRoom && (await findEcho(text));
      // `unsend` shows its own failure note, while `retract` only returns the text, which is why
      // the note is added below for that path alone.
      if (echo) return unsend(echo);
      const why = await retract(findOwnMessage(text));
      if (why) fail(translate('composer.chipUndoFailed', { why }));
      return why;
    },

    async move(message, to) {
      const { id = '', text } = message;
      try {
        // A new chat has no thread to forward to. The message is only taken back here, and its
        // text travels to the new page in the navigation state.
        if (to !== 'new') {
          const { sent, failed } = await forwardMessage({ session, id, to: [to], text, move: true });
          // Returns before the retraction, so a message that the other thread did not take stays
          // in this one.
          if (!sent.length) return failed[0]?.error || translate('thread.forward.some', { n: 0, failed: 1 });
        }
        await takeBack(message);
      } catch (error) {
        return errorText(error);
      }
      if (to === 'new') deps.navigate('/new', { state: { carry: { text, at: Date.now() } } });
      else deps.navigate(threadPath(to), { state: { title: sessionTitle(to) } });
      return '';
    },

    // Only a forward that reached nobody counts as an error. With 2 of 3 chats reached it resolves
    // to an empty text, and the failed note gives both counts.
    async forward({ id, text }, to) {
      try {
        const { sent, failed } = await forwardMessage({ session, id, to, text });
        const counts = { n: sent.length, failed: failed.length };
        if (!sent.length) return failed[0]?.error || translate('thread.forward.some', counts);
        if (failed.length) fail(translate('thread.forward.some', counts));
        else showNote({ text: translate('thread.forward.done', counts) });
        return '';
      } catch (error) {
        return errorText(error);
      }
    },

    async react(message, key) {
      try {
        await reactToMessage({ session, key, ...message });
        return '';
      } catch (error) {
        const why = errorText(error);
        fail(translate('thread.react.failed', { why }));
        return why;
      }
    },
  };
}
