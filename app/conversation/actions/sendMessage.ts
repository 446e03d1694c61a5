import { messageReady } from '~/composer/attach/arrivals';
import { followThread } from '~/conversation/new/send/carryFiles';
import { type BranchBody, branchSession, editMessage, type ReplyAnswer } from '~/core/api/conversations/conversations';
import { errorText, isAbort, statusOf } from '~/core/model/apiError';
import { isPhoneSession } from '~/core/model/ids';
import { baseName, isPendingFile, joinSharedFiles, pendingFilesIn, splitSharedFiles } from '~/core/model/sharedFiles';
import { threadHasFlag } from '~/core/net/features/features';
import { threadPath } from '~/core/net/links/threadLinks';
import { isUnsent } from '~/core/net/request';
import { knownMove } from '~/core/net/routing/moved';
import { inServerTime } from '~/core/net/routing/serverClock';
import { setThreadServer } from '~/core/net/routing/threadServers';
import { shortQuote, unsentNews } from '~/core/notices/lateNews';
import { serverInUse } from '~/core/servers/pairings';
import { renameThread } from '~/core/sessions/changes/rename';
import { boxOf } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { knownSession, sessionArchived, sessionTitle } from '~/core/sessions/rows/knownSessions';
import { patchCachedSession } from '~/core/sessions/rows/rowChanges';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { readRefusal, renameCommand, waitingKind } from '~/core/sessions/sends/replyOutcome';
import { addSend, findSend, handOver, type Outgoing, type SendContext, sendAside } from '~/core/sessions/sends/sends';
import { deliver } from '~/core/thread/deliver';
import { formatItems, translate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { dotted } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import type { ThreadActions, ThreadActionsPage } from './ThreadActions';

/** No message shows the words of an edit or a branch. */
const isAside = ({ replyTo }: Pick<Outgoing, 'replyTo'>) => Boolean(replyTo?.edit || replyTo?.branch);

/** How a text is sent. */
export type SendOptions = Omit<Outgoing, 'text'> & Pick<SendContext, 'fromBox' | 'replaces'>;

/** The sentence for a request that failed. Without an answer, nobody knows whether it has. */
const failure = (error: unknown, key: 'thread.markFailed' | 'thread.branch.failed') =>
  statusOf(error) === 0 ? toError(error) : new Error(translate(key, { why: errorText(error) }));

/** A new name, an edit and a branch show no message, so a refusal brings their words back into the box. */
async function rename({ session, page }: ThreadActions, name: string): Promise<void> {
  const { ok, message } = await renameThread(session, name);
  if (!ok) throw new Error(message);
  page.showNote({ text: message });
}

async function edit({ session, page }: ThreadActions, text: string, { id }: ReplyTarget): Promise<void> {
  await editMessage({ session, id, text }).catch((error) => {
    throw failure(error, 'thread.markFailed');
  });
  page.showNote(null);
}

async function branch(actions: ThreadActions, text: string, to: ReplyTarget, mode: BranchBody['mode']): Promise<void> {
  const { session, page } = actions;
  const { showNote } = page;
  const followed = page.follow();
  const agent = mode !== 'quote' && to.agent !== actions.with.get().agent ? to.agent : undefined;
  showNote({ text: translate('thread.branch.starting') });
  const sentAt = nowSeconds();
  const branched = await branchSession({ session, id: to.id, text, mode, quote: to.text, agent }).catch((error) => {
    throw failure(error, 'thread.branch.failed');
  });
  const opened = branched.session !== session && branched.session;
  // With a quote, it begins the new chat. Otherwise that has earlier messages.
  if (opened) handOver(opened, { text, sentAt, answer: branched, begins: mode === 'quote' });
  showNote(null);
  if (!opened || page.docked) return;
  const notice = branched.loss && translate('thread.continueIn.loss', { loss: branched.loss });
  followed.goTo({
    path: threadPath(opened),
    state: { title: shortQuote(text), ...(notice && { notice }) },
    offer: translate('thread.branch.ready'),
  });
}

/** The thread continues on another host. If this device is paired with that host, it reads the thread there. */
function noteForwarded({ session, page }: ThreadActions, to: NonNullable<ReplyAnswer['forwarded']>): void {
  const owner = serverInUse(knownMove(to.server) ?? to.server, to.server_id);
  if (owner) setThreadServer(session, owner.base);
  page.showNote({
    text: translate(owner ? 'thread.frozen.forwardedHere' : 'thread.frozen.forwarded', { host: to.host }),
  });
}

/** Makes the lists show at once that the user wrote here last, at this time, and that the thread runs again. */
function updateListRow(session: string, at: number): void {
  patchCachedSession(session, {
    at,
    you_at: at,
    last_from_you: true,
    ...(sessionArchived(session) && { archived: false }),
    ...(!isRoom(knownSession(session)) && { live: true }),
  });
}

function offerToContinue({ showNote, continueHere }: ThreadActionsPage, text: string, error: string): void {
  const run = () => {
    continueHere(text);
    showNote(null);
  };
  const act = { label: translate('thread.frozen.continueHere'), testId: 'frozen-continue-here', run };
  showNote({ text: error, failed: true, act });
}

/** Whoever talks without looking can't press Retry, so a message that never left does once the server is back. */
function retryForVoice({ session, page, retry }: ThreadActions, id: string, failure: Error): void {
  const isWanted = () => page.voiceMode?.get() && findSend(session, id)?.state === 'failed';
  if (isWanted()) whenWorthRetry(failure, () => isWanted() && retry(id));
}

async function reply(actions: ThreadActions, text: string, options: SendOptions): Promise<boolean> {
  const { session, runNow, page } = actions;
  const { thread, showNote } = page;
  const { replyTo, fromChip, fromBox, replaces } = options;
  const priority = runNow.get();
  const reading = page.keepReading?.beforeSend();
  const spoken = options.spoken ?? page.voiceMode?.get();
  const followed = page.follow();
  const isOffline = globalThis.navigator?.onLine === false;
  const send = thread.sending({ text, replyTo, fromChip, spoken }, { fromBox, replaces });
  showNote(null);
  // Somebody may write before the server answers.
  const sentAt = inServerTime(session);
  try {
    const answer = await deliver(session, send, {
      replyTo: replyTo && { ...replyTo, part: replyTo.part && threadHasFlag(session, 'quote_part') },
      keepReading: reading?.keep,
      priority,
      prepare: (written) => followThread(written, session, (step) => showNote({ text: step })),
    });
    if (priority) runNow.set(false);
    thread.sent(waitingKind(answer) !== undefined);
    if (answer.forwarded) noteForwarded(actions, answer.forwarded);
    else {
      reading?.sent(send);
      updateListRow(session, sentAt);
      showNote(answer.opened ? { text: translate('thread.sessionReopened') } : null);
    }
    return true;
  } catch (failure) {
    const refusal = readRefusal(failure);
    thread.failed();
    const failed = findSend(session, send);
    if (failed) followed.tellIfLeft(unsentNews(session, { text }, failure));
    if (refusal.frozen) offerToContinue(page, text, refusal.error);
    if (isOffline || isUnsent(failure)) retryForVoice(actions, send, toError(failure));
    // If the message was echoed meanwhile, it did arrive and only the response was lost.
    return !failed && !isAbort(failure);
  }
}

/**
 * A chat on the phone gets each file as a message of its own, one after another, so each can also fail and be tried again by
 * itself.
 */
async function replyFileByFile(actions: ThreadActions, text: string, options: SendOptions): Promise<boolean> {
  const { words, files } = splitSharedFiles(text);
  const [first = '', ...others] = files;
  const sending = reply(actions, joinSharedFiles(words, [first]), options);
  const waiting = others.map((file) => {
    const message = joinSharedFiles('', [file]);
    return { message, id: actions.page.thread.sending({ text: message, waitsFor: [] }, {}) };
  });
  let areSent = await sending;
  for (const { message, id } of waiting) {
    // The user may have taken it back.
    if (findSend(actions.session, id)) areSent = (await reply(actions, message, { replaces: id })) && areSent;
  }
  return areSent;
}

/** Lets a message wait in its thread for the files that are still on their way, and sends it then. */
async function sendWithFiles(actions: ThreadActions, text: string, options: SendOptions): Promise<boolean> {
  const { session, page } = actions;
  const { showNote } = page;
  const { fromBox, replaces, ...how } = options;
  const aside = isAside(how) || undefined;
  const waitsFor = pendingFilesIn(text).map(baseName);
  const id = addSend(session, { ...how, text, waitsFor }, { fromBox, replaces, aside });
  if (aside) {
    const name = formatItems(waitsFor);
    showNote({ text: dotted(shortQuote(text), translate('composer.sendingFile', { name })) });
  }
  const whole = await messageReady(session, id);
  if (aside && !whole) showNote(null);
  return whole !== undefined && sendMessage(actions, whole.text, { ...how, replaces: id });
}

/**
 * Sends what the user has written: to the agent, or as a new name, an edit or a new branch. Resolves to false
 * when it was refused; a message to the agent then stays in the timeline, anything else returns to the box.
 */
export async function sendMessage(actions: ThreadActions, text: string, options: SendOptions = {}): Promise<boolean> {
  const { replyTo } = options;
  // A name has no files. They stay in the box.
  const { words, files } = splitSharedFiles(text);
  const name = renameCommand(words);
  if (!name && files.some(isPendingFile)) return sendWithFiles(actions, text, options);
  if (!name && !isAside(options)) {
    const send = files.length > 1 && isPhoneSession(actions.session) ? replyFileByFile : reply;
    return send(actions, text, options);
  }
  const request = async () => {
    // No message shows the words meanwhile.
    actions.page.showNote({ text: translate('thread.sending') });
    if (name) await rename(actions, name);
    else if (replyTo?.edit) await edit(actions, text, replyTo);
    else if (replyTo?.branch) await branch(actions, text, replyTo, replyTo.branch);
  };
  const followed = actions.page.follow(text);
  try {
    const sending = sendAside(actions.session, { text: name ? words : text, replyTo }, request, options);
    if (name && options.fromBox) boxOf(actions.session).write('', files);
    await sending;
    return true;
  } catch (error) {
    actions.page.showNote({ text: errorText(error), failed: true });
    const news = unsentNews(actions.session, { text }, '');
    followed.tellIfLeft({
      ...news,
      text: dotted(
        shortQuote(text),
        translate('common.labelled', { label: sessionTitle(actions.session), value: errorText(error) }),
      ),
    });
    return false;
  }
}
