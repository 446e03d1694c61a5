/*
 * Takes one text from the user and carries it out as a rename, an edit, a branch or a reply to the
 * thread. The first three wait for the server and show a note on refusal. A reply is put into the
 * thread before the request and is afterwards marked as sent or failed under the id it got there.
 * The draft is cleared only once the server has accepted, so a refused text is not lost from it.
 */
import type { ReplyTarget } from '~/conversation/AnswerContext';
import {
  type BranchBody,
  branchSession,
  editMessage,
  type ReplyAnswer,
  sendReply,
} from '~/core/api/conversations/conversations';
import { threadPath } from '~/core/links/threadPath';
import { errorText } from '~/core/net/apiError';
import { hasQuotePart } from '~/core/net/features/features';
import { setThreadServer } from '~/core/net/routing/threadServers';
import { serverInUse } from '~/core/pairing/pairings';
import { renameThread } from '~/core/sessions/changes/rename';
import { clearDraftAfterSend } from '~/core/sessions/drafts/drafts';
import { patchCachedSession, sessionArchived } from '~/core/sessions/knownSessions';
import { clearArchivedOverride, clearLocalLive } from '~/core/sessions/overrides';
import { addHeldSend, loadPendingSends, markSent } from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { nowSeconds } from '~/lib/time';
import { readRefusal, renameCommand, waitingKind } from './replyOutcome';
import type { SendOptions, ThreadDeps } from './threadDeps';

/**
 * Returns false so that a caller can show the reason and report the refusal in one statement.
 */
function refuse({ showNote }: ThreadDeps, note: string): false {
  showNote({ text: note, failed: true });
  return false;
}

async function rename(deps: ThreadDeps, text: string, name: string): Promise<boolean> {
  const { ok, message } = await renameThread(deps.session, name);
  if (!ok) return refuse(deps, message);
  deps.showNote({ text: message });
  clearDraftAfterSend(deps.session, text);
  return true;
}

async function edit(deps: ThreadDeps, text: string, { id }: ReplyTarget): Promise<boolean> {
  try {
    await editMessage({ session: deps.session, id, text });
  } catch (error) {
    return refuse(deps, translate('thread.markFailed', { why: errorText(error) }));
  }
  clearDraftAfterSend(deps.session, text);
  deps.showNote(null);
  return true;
}

/**
 * Starts a branch from the target message and opens it, unless this thread is docked. The text
 * goes to the new session, so it is never added to this thread's timeline.
 */
async function branch(deps: ThreadDeps, text: string, to: ReplyTarget, mode: BranchBody['mode']): Promise<boolean> {
  const { session, showNote } = deps;
  // An agent is named only if it differs from the thread's own, and never for a quote.
  const agent = mode !== 'quote' && to.agent !== deps.ownAgent ? to.agent : undefined;
  showNote({ text: translate('thread.branch.starting') });
  try {
    const branched = await branchSession({ session, id: to.id, text, mode, quote: to.text, agent });
    // False when the server answers with this same session or with none; then there is nothing to
    // open and no held send to record.
    const opened = branched.session !== session && branched.session;
    // The new session has not taken the text up yet, so it is recorded there as a waiting send,
    // before the page moves to it.
    if (opened && branched.held) addHeldSend(opened, text, branched.busy ? 'busy' : 'held');
    clearDraftAfterSend(session, text);
    showNote(null);
    if (opened && !deps.docked) {
      // The notice travels in the navigation state because the note of this page has just been
      // cleared.
      const notice = branched.loss && translate('thread.continueIn.loss', { loss: branched.loss });
      deps.navigate(threadPath(opened), { state: notice ? { notice } : null });
    }
    return true;
  } catch (error) {
    return refuse(deps, translate('thread.branch.failed', { why: errorText(error) }));
  }
}

/** The thread continues on another host. If this device is paired with that host, it reads the thread there. */
function noteForwarded({ session, showNote }: ThreadDeps, to: NonNullable<ReplyAnswer['forwarded']>): void {
  // Without a paired server the thread's routing stays unchanged, and the note just names the
  // host.
  const owner = serverInUse(to.server, to.server_id);
  if (owner) setThreadServer(session, owner.base);
  showNote({ text: translate(owner ? 'thread.frozen.forwardedHere' : 'thread.frozen.forwarded', { host: to.host }) });
}

/** Makes the lists show at once that the user wrote here last, and that the thread runs again. */
function updateListRow(session: string): void {
  const at = nowSeconds();
  // The field is added only for an archived thread, so the patch does not touch it in other rows.
  const archived = sessionArchived(session) ? { archived: false } : {};
  const change = { at, you_at: at, last_from_you: true, ...archived };
  patchCachedSession(session, change);
  clearLocalLive(session);
  clearArchivedOverride(session);
}

/**
 * Shows the refusal with a key that continues the thread here. The text is kept in the key's
 * closure, so it is still the refused one if the user types something else meanwhile.
 */
function offerToContinue({ showNote, continueHere }: ThreadDeps, text: string, error: string): void {
  const run = () => {
    continueHere(text);
    showNote(null);
  };
  const act = { label: translate('thread.frozen.continueHere'), testId: 'frozen-continue-here', run };
  showNote({ text: error, failed: true, act });
}

/**
 * Sends to the thread and resolves to whether the message counts as accepted. The order matters:
 * the send must be in the thread before the request starts, since both outcomes refer to its id.
 */
async function reply(deps: ThreadDeps, text: string, options: SendOptions): Promise<boolean> {
  const { session, thread, runNow, showNote } = deps;
  // Read once before the wait, so the value that was sent also decides whether the switch is
  // reset.
  const priority = runNow.get();
  // The quoted part is sent only where the `hasQuotePart` check allows it; the rest of the reply
  // target is kept.
  const replyTo = options.replyTo && { ...options.replyTo, part: options.replyTo.part && hasQuotePart() };
  const reading = deps.keepReading?.beforeSend();
  const voice = { keepReading: reading?.keep, spoken: deps.voiceMode?.get() };
  const send = thread.sending(text);
  showNote(null);
  try {
    const answer = await unlessPageUnloads(sendReply(session, text, { ...options, ...voice, replyTo, priority }));
    // Reset only after success, so a refused message keeps its priority for the next attempt.
    if (priority) runNow.set(false);
    markSent(session, send, waitingKind(answer));
    thread.sent();
    clearDraftAfterSend(session, text);
    if (answer.forwarded) noteForwarded(deps, answer.forwarded);
    else {
      // Skipped for a forwarded thread, as are the list changes: the message was not taken up in
      // this session.
      reading?.sent(send);
      updateListRow(session);
      if (answer.opened) showNote({ text: translate('thread.sessionReopened') });
    }
    return true;
  } catch (failure) {
    const refusal = readRefusal(failure);
    // Comes before the offer to continue, so the message already stands as failed when the note
    // appears.
    thread.failed(send, refusal);
    if (refusal.frozen) offerToContinue(deps, text, refusal.error);
    // If the message was echoed meanwhile, it did arrive and only the response was lost.
    return !loadPendingSends(session).some(({ id }) => id === send);
  }
}

/**
 * Sends what the user has written: to the agent, or as a new name, an edit or a new branch. Resolves to false
 * when it was refused; only a message to the agent then stays in the timeline, as a failed one.
 */
export function sendMessage(deps: ThreadDeps, text: string, options: SendOptions = {}): Promise<boolean> {
  const { replyTo } = options;
  const name = renameCommand(text);
  // The order decides between cases that overlap: a rename command wins even while a reply target
  // is set, and an edit wins over a branch.
  if (name) return rename(deps, text, name);
  if (replyTo?.edit) return edit(deps, text, replyTo);
  if (replyTo?.branch) return branch(deps, text, replyTo, replyTo.branch);
  return reply(deps, text, options);
}
