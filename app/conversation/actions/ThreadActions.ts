import { canRetry, forgetFiles } from '~/composer/attach/arrivals';
import { focusComposer, focusComposerSoon } from '~/composer/composerBox';
import type { ComposerHandle } from '~/composer/draft/keepComposerDraft';
import { uncoverBox } from '~/conversation/context/threadRuntime';
import { choicesBeside, newChatWith } from '~/conversation/new/route';
import type { KeepReading } from '~/conversation/voice/reading/KeepReading';
import {
  forwardMessage,
  reactToMessage,
  releaseHeldSends,
  retractMessage,
  runSessionNow,
  stopSession,
  unsendMessage,
} from '~/core/api/conversations/conversations';
import { errorText, hasNoAnswer } from '~/core/model/apiError';
import { isLocalChat } from '~/core/model/ids';
import { messageText } from '~/core/model/messages';
import type { Approval } from '~/core/model/messageTypes';
import { threadPath } from '~/core/net/links/threadLinks';
import { boxOf, hasOwnText } from '~/core/sessions/drafts/box';
import { newChatDraftKey, type ReplyTarget } from '~/core/sessions/drafts/drafts';
import { knownSession, sessionTitle } from '~/core/sessions/rows/knownSessions';
import { pruneSends } from '~/core/sessions/sends/echoes';
import {
  awaitsReply,
  findSend,
  loadPendingSends,
  type PendingSend,
  patchSend,
  takeUpFailed,
  type Waiting,
} from '~/core/sessions/sends/sends';
import { type AnswerResult, answerQuestion, type QuestionAnswer, type Reply } from '~/core/thread/answers';
import type { LiveThread } from '~/core/thread/LiveThread';
import { isAtWork } from '~/core/thread/replyDue';
import { takeBackSend } from '~/core/thread/takeBack';
import { translate } from '~/i18n/runtime';
import { createStore, type Store, storeHolds } from '~/lib/store';
import { collapseSpaces } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import type { Followed } from '~/shell/notices/useFollow';
import type { StatusNote, StatusNotes } from '~/shell/notices/useStatusNote';
import { discardFailed } from './discardFailed';
import { MyReactions } from './MyReactions';
import { type SendOptions, sendMessage } from './sendMessage';
import type { StopMode } from './turnStop';

/** A message of the user: by its id, or by the id of its send while the thread has not echoed it. */
export interface OwnMessage {
  text: string;
  id?: string;
  sendId?: string;
  /** The message that it replies to. */
  replyTo?: ReplyTarget;
}

/** A message that is reacted to. */
export interface MessageRef {
  id: string;
  text: string;
  role: 'user' | 'assistant';
}

/** Empty on success, otherwise the error to show where the action was started. */
type Outcome = Promise<string>;

/** Who takes part in a thread, and so what can be done in it. */
export interface Participants {
  /** People, over another network: own messages can be changed and deleted for everyone. */
  isRoom: boolean;
  /** An agent, which can go on from any earlier message. */
  hasAgent: boolean;
  /** That agent; empty while it isn't known. */
  agent: string;
}

/** What the actions need of the page that shows the thread. */
export interface ThreadActionsPage {
  thread: LiveThread;
  box: ComposerHandle;
  keepReading?: Pick<KeepReading, 'beforeSend'>;
  /** Whether hands-free is on. */
  voiceMode?: Store<boolean>;
  /** The thread is docked over another page, which a new branch must not leave. */
  docked?: boolean;
  showNote: (note: StatusNote | null) => void;
  /** Call it when a change begins, so that a failure names it. */
  begin: StatusNotes['begin'];
  /** Call it when something begins that takes a while. */
  follow: (about?: string) => Followed;
  /** Offers to continue a frozen thread on this host, beginning with the text. */
  continueHere: (text: string) => void;
  goTo: (id: string) => void;
}

/** All that the user can do in one thread. Its rows, cards, header and sheets call the same object. */
export class ThreadActions {
  readonly session: string;
  /** Nothing can be written in a chat that only this device has. */
  readonly canWrite: boolean;
  readonly with: Store<Participants>;
  /** Whether the next message jumps the queue for a free session. */
  readonly runNow = createStore(false);
  /** The server is asked to send at once what waits. */
  readonly isReleasing = createStore(false);
  /** The id of the words in the box that were a message until the user took it back to change it. */
  readonly takenBack = createStore<string | null>(null);
  /** The words of the message whose Cancel key asks whether the user is sure. Once the server has it, its row is a new one. */
  readonly askedToCancel = createStore<string | undefined>(undefined);
  readonly reactions: MyReactions;
  /** Messages that another thread has, but that could not be taken back here yet. */
  private readonly copies = new Set<string>();
  /** The earlier message that was put into the box to be sent anew. Unless somebody changes it, it is no draft. */
  private writtenAnew = '';

  constructor(
    readonly page: ThreadActionsPage,
    participants: Participants,
  ) {
    this.session = page.thread.session;
    this.canWrite = !isLocalChat(this.session);
    this.with = createStore(participants);
    this.reactions = new MyReactions(page.thread.view);
  }

  setParticipants(next: Participants): void {
    this.with.set((now) => (JSON.stringify(now) === JSON.stringify(next) ? now : next));
  }

  private fail = (text: string) => this.page.showNote({ text, failed: true });

  // Writing

  /** Sends a text as if the user had typed it. Resolves to whether it was accepted. */
  send = (text: string, options: SendOptions = {}): Promise<boolean> => {
    // It may have the same words as a message whose cancelling was asked for.
    this.askedToCancel.set(undefined);
    return sendMessage(this, text, options);
  };

  retry = (id: string): void => {
    const send = findSend(this.session, id);
    if (!send) return;
    if (!canRetry(send)) return void takeUpFailed(this.session, id);
    const { text, replyTo, fromChip, spoken } = send;
    void this.send(text, { replyTo, fromChip, spoken, replaces: id });
  };

  discard = (id: string) => discardFailed(this.session, id, this.page.showNote);

  /** Chooses what the words in the box are for; null for a new message. */
  writeFor = (target: ReplyTarget | null) => boxOf(this.session).setTarget(target);

  /** Begins a reply, an edit or a branch. */
  replyTo(target: ReplyTarget): void {
    if (hasOwnText(target)) this.dropUnchanged();
    uncoverBox(this.page);
    this.writeFor(target);
    // The page is inert until the menu of this press is gone.
    queueMicrotask(focusComposer);
  }

  /** Puts a text into the box. */
  fill = (text: string) => {
    uncoverBox(this.page);
    this.page.box.put(text);
  };

  /** Puts a suggested reply into the box. Chosen twice, it would stand there twice. */
  fillOnce = (text: string) => {
    const box = boxOf(this.session);
    box.show();
    if (!box.holds(text)) this.fill(text);
  };

  /** Puts a text into the box as a message of its own. What the user was writing waits beside it. */
  writeAnew(text: string): void {
    this.dropUnchanged();
    const box = boxOf(this.session);
    box.layAside();
    this.fill(text);
    this.writtenAnew = box.text();
  }

  private dropUnchanged(): void {
    const box = boxOf(this.session);
    if (!box.isBlank() && box.text() === this.writtenAnew) box.take();
  }

  goTo = (id: string) => this.page.goTo(id);

  // The agent's turn

  /** Waits for what a key has begun, and says why it failed. */
  private async tellIfFailed(work: Promise<unknown>): Promise<void> {
    const report = this.page.begin();
    try {
      await work;
      report.worked();
    } catch (error) {
      this.page.showNote({ text: errorText(error), failed: true, report });
    }
  }

  /** Shows at once that the agent is stopping. Rejects if the server refuses. */
  async stopTurn(speech: StopMode): Promise<void> {
    const { session } = this;
    const view = this.page.thread.view.get();
    // There is no turn to stop yet, and the agent would begin with them.
    const early = isAtWork(view) || view.approval ? [] : loadPendingSends(session).filter(awaitsReply);
    const takeBack = this.page.thread.stopping();
    const drop = ({ id }: PendingSend) =>
      takeBackSend(session, id).catch((error) => {
        // A message that the server keeps stays, and the agent has stopped all the same.
        if (hasNoAnswer({ error })) throw error;
      });
    try {
      await Promise.all([stopSession({ session, speech }), ...early.map(drop)]);
    } catch (error) {
      takeBack();
      throw error;
    }
  }

  stop = (speech: StopMode) => void this.tellIfFailed(this.stopTurn(speech));

  /** Sends at once what waits for this reason. It offers that no more, unless the server refuses. */
  private async release(reason: Waiting, request: () => Promise<unknown>): Promise<void> {
    const { session, isReleasing } = this;
    if (isReleasing.get()) return;
    isReleasing.set(true);
    // One turn ends for one message.
    const waiting = loadPendingSends(session)
      .filter((send) => send.waiting === reason)
      .slice(0, reason === 'queued' ? 1 : undefined);
    for (const { id } of waiting) patchSend(session, id, { waiting: undefined, at: nowSeconds() });
    const send = () =>
      request().catch((error) => {
        for (const { id } of waiting) patchSend(session, id, { waiting: reason });
        throw error;
      });
    await this.tellIfFailed(send());
    isReleasing.set(false);
  }

  /** Stops the turn that the queued messages wait for. Again, it would stop the turn that has begun with them. */
  sendNow = () => void this.release('queued', () => stopSession({ session: this.session, speech: 'keep' }));

  releaseHeld = () => void this.release('held', () => releaseHeldSends({ session: this.session }));

  runNowHeld = async () => {
    const { thread, showNote } = this.page;
    try {
      const { held, why } = await runSessionNow({ session: this.session });
      if (!held) showNote(null);
      else if (why === 'busy') showNote({ text: translate('thread.runNowStill') });
      else showNote({ text: translate('thread.runNowFailed', { why }) });
      thread.refresh();
    } catch (error) {
      this.fail(translate('thread.runNowFailed', { why: errorText(error) }));
    }
  };

  // Questions

  private async reply(asked: Approval, reply: Reply): Promise<AnswerResult> {
    const { thread } = this.page;
    const result = await answerQuestion(this.session, asked, reply);
    // Without its card, the error has no other place.
    if (result.error && thread.view.get().approval?.key !== result.key) this.fail(result.error);
    return result;
  }

  /** A permission is answered by an option's number, a question by a list of answers. */
  answer = (asked: Approval, choice: number | QuestionAnswer[]): Promise<AnswerResult> => this.reply(asked, choice);

  /** Closes a question unanswered, and tells the agent why. */
  decline = async (asked: Approval, message: string, typeInstead: boolean): Promise<AnswerResult> => {
    const followed = this.page.follow();
    const result = await this.reply(asked, { decline: message });
    const isFree = !result.error && !this.page.thread.view.get().approval;
    if (typeInstead && isFree && followed.isAwaited()) {
      uncoverBox(this.page);
      focusComposerSoon();
    }
    return result;
  };

  // Single messages

  private async deleteForAll(id: string): Promise<void> {
    await unsendMessage({ session: this.session, id });
    this.page.thread.markUnsent(id);
  }

  /** An agent won't act on the message. People have it already, so it is deleted for them. */
  private async takeBack({ id, sendId, text }: OwnMessage) {
    const { session } = this;
    const { thread } = this.page;
    if (!id && sendId) {
      const send = findSend(session, sendId);
      const answer = await takeBackSend(session, sendId);
      thread.noteTakenBack();
      if (send) forgetFiles(send.text);
      return answer;
    }
    if (id && this.with.get().isRoom) return void (await this.deleteForAll(id));
    const answer = await retractMessage({ session, id, text });
    thread.markRetracted(id);
    return answer;
  }

  /** `tells` also where the page has gone; otherwise the caller does. */
  async retract(message: OwnMessage, tells = true): Outcome {
    const followed = this.page.follow();
    try {
      const { why, interrupted } = (await this.takeBack(message)) ?? {};
      const isWorthNoting = why && !interrupted && why !== 'not working';
      this.page.showNote(isWorthNoting ? { text: translate('thread.takenBack', { why }) } : null);
      return '';
    } catch (error) {
      const why = errorText(error);
      const text = translate('common.labelled', { label: sessionTitle(this.session), value: why });
      if (tells) followed.tellIfLeft({ text, failed: true, path: threadPath(this.session) });
      // The keys of a message that its thread doesn't show yet have gone meanwhile.
      if (tells && message.sendId) this.fail(why);
      return why;
    }
  }

  /** Takes a message back into the box. One that people have is changed where it stands. */
  async changeOwn(message: OwnMessage, tells = true): Outcome {
    const { isRoom } = this.with.get();
    if (isRoom && message.id) {
      this.replyTo({ id: message.id, text: message.text, edit: true });
      return '';
    }
    // At once, and in storage: what the user types meanwhile is another message.
    const box = boxOf(this.session);
    const aside = box.layAside();
    // The message shows none of its files that are still on their way.
    const text = findSend(this.session, message.sendId ?? '')?.text ?? message.text;
    this.fill(text);
    if (message.replyTo) this.writeFor(message.replyTo);
    // Whoever empties the box writes another message from then on.
    let isEmptied = false;
    void storeHolds(box.textStore, (now) => !now.trim()).then(() => {
      isEmptied = true;
      this.takenBack.set(null);
    });
    const why = await this.retract(message, tells);
    if (why) {
      const before = box.text();
      box.remove(text);
      const target = box.target();
      const isOver = box.text() !== before && target?.id === message.replyTo?.id;
      if (isOver && target && !hasOwnText(target)) this.writeFor(null);
      if (aside !== undefined && box.isBlank()) box.show(aside);
      return why;
    }
    this.takenBack.set(isRoom || isEmptied ? null : box.id());
    return '';
  }

  /** Takes back what was just sent, found by its text, and puts it into the box. */
  async changeSent(text: string): Outcome {
    const why = await this.changeOwn(this.findOwnMessage(text), false);
    if (why) this.fail(translate('composer.chipUndoFailed', { why }));
    return why;
  }

  private findOwnMessage(text: string): OwnMessage {
    const { messages, retracted } = this.page.thread.view.get();
    const isSameText = (other: string) => collapseSpaces(other) === collapseSpaces(text);
    const sends = pruneSends(loadPendingSends(this.session), messages);
    const send = sends.findLast((one) => isSameText(one.text) && !one.takenBack && !one.aside);
    if (send) return { sendId: send.id, text };
    const echoed = messages.findLast(
      (one) => one.role === 'user' && !one.retracted && !retracted.has(one.id) && isSameText(messageText(one)),
    );
    return { id: echoed?.id, text };
  }

  /** Takes back what was just sent, found by its text. */
  async undo(text: string): Outcome {
    const why = await this.retract(this.findOwnMessage(text), false);
    if (why) this.fail(translate('composer.chipUndoFailed', { why }));
    return why;
  }

  /** Deletes a message for everyone, in a chat with people. */
  async unsend(id: string): Outcome {
    try {
      await this.deleteForAll(id);
      return '';
    } catch (error) {
      const why = errorText(error);
      this.fail(translate('thread.markFailed', { why }));
      return why;
    }
  }

  /** Moves a message into another thread, or into a new chat for "new". The sheet that asked follows it. */
  async move(message: OwnMessage, to: string, followed: Followed): Outcome {
    const { session } = this;
    const { id = '', text } = message;
    const copy = `${id} ${to}`;
    try {
      // After a failure to take it back here, the other thread has it already.
      if (to !== 'new' && !this.copies.has(copy)) {
        const { sent, failed } = await forwardMessage({ session, id, to: [to], text, move: true });
        if (!sent.length) return failed[0]?.error || translate('thread.forward.some', { n: 0, failed: 1 });
        this.copies.add(copy);
      }
      await this.takeBack(message);
    } catch (error) {
      return errorText(error);
    }
    const folder = this.page.thread.view.get().cwd ?? knownSession(session)?.cwd;
    if (to !== 'new') {
      const title = sessionTitle(to);
      followed.goTo({ path: threadPath(to), state: { title }, offer: translate('thread.messageMoved', { title }) });
    } else if (followed.isAwaited()) {
      followed.goTo(newChatWith(text, session, folder));
    } else {
      boxOf(newChatDraftKey).put({ text, choices: choicesBeside(session, folder) }, 'first');
      followed.goTo({ path: '/new', offer: translate('thread.messageMoved', { title: translate('home.newChat') }) });
    }
    return '';
  }

  async forward({ id, text }: { id: string; text: string }, to: string[]): Outcome {
    try {
      const { sent, failed } = await forwardMessage({ session: this.session, id, to, text });
      const counts = { n: sent.length, failed: failed.length };
      if (!sent.length) return failed[0]?.error || translate('thread.forward.some', counts);
      if (!failed.length) {
        this.page.showNote({ text: translate('thread.forward.done', counts) });
        return '';
      }
      this.fail(translate('thread.forward.some', counts));
      return '';
    } catch (error) {
      return errorText(error);
    }
  }

  /** Sets the user's reaction to a message; an empty key removes it. */
  async react(message: MessageRef, key: string): Promise<void> {
    const choice = this.reactions.show(message.id, key);
    try {
      await reactToMessage({ session: this.session, key, ...message });
      choice.accepted();
    } catch (error) {
      choice.refused();
      this.fail(translate('thread.react.failed', { why: errorText(error) }));
    }
  }
}
