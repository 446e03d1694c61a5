import { messageReady } from '~/composer/attach/arrivals';
import { askNewChat, discardSession, sendReply } from '~/core/api/conversations/conversations';
import { setSessionPriority, setSessionTags } from '~/core/api/conversations/sessionMarks';
import { startTextChat } from '~/core/api/people/contacts';
import { answerMicAsk } from '~/core/api/speech/micAsk';
import { errorText, isAbort } from '~/core/model/apiError';
import { isBridgedSession } from '~/core/model/ids';
import type { NewChatOptions, NewChatRequest } from '~/core/model/newChatChoices';
import { baseName, pendingFilesIn } from '~/core/model/sharedFiles';
import { threadPath } from '~/core/net/links/threadLinks';
import { isSameServer } from '~/core/net/routing/byServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { addSend, findSend, handOver, patchSend, type SendContext, sendAside } from '~/core/sessions/sends/sends';
import { translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { clip, cut } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { lookingAtLine } from '~/shell/ask/pageInView';
import { carryFiles, carryFilesToThread } from './carryFiles';

const maxReasks = 3;
const maxTitleLength = 60;

export interface StartDeps {
  /** The request as the form would make it now: it stays live while one is under way. */
  latest?: () => NewChatRequest | undefined;
  micAsk?: Id;
  showStatus: (text: string) => void;
  /** Called once the words themselves are about to leave. Throws if the user has taken them back. */
  onLeave?: () => void;
}

/** A thread that has its first message, and the router state to open it with. */
export interface StartedChat {
  session: string;
  room: boolean;
  state: { title: string; fresh?: boolean; cwd?: string };
}

const succeeds = (request: Promise<unknown>) =>
  request.then(
    () => true,
    () => false,
  );

/** Starts a session. If the options were changed meanwhile, discards it and starts one with the new options. */
async function askFollowingChanges(message: string, first: NewChatRequest, { latest, showStatus }: StartDeps) {
  const { server } = first.choices;
  let request = first;
  for (let reasks = 0; ; reasks += 1) {
    const answer = await askNewChat(message, { ...request.options, server });
    if (!answer.session) return { answer, request };
    const next = latest?.();
    const isChanged =
      next?.options && isSameServer(next.choices.server, server) && !sameJson(next.options, request.options);
    if (!next || !isChanged || reasks >= maxReasks) return { answer, request };
    if (!(await succeeds(discardSession(answer.session)))) return { answer, request };
    request = next;
    showStatus(translate('newChat.moving', { where: next.where || translate('newChat.defaultPlace') }));
  }
}

/** Starts a chat with an agent. Returns nothing if the server took the words but can't name their session yet. */
async function startAgentChat(text: string, first: NewChatRequest, deps: StartDeps): Promise<StartedChat | undefined> {
  const { server, about } = first.choices;
  const carried = await carryFiles(text, server, deps.showStatus);
  const message = about ? `${lookingAtLine(about)}\n\n${carried}` : carried;
  const sentAt = nowSeconds();
  const { answer, request } = await askFollowingChanges(message, first, deps);
  const { session, pane } = answer;
  if (!session) {
    deps.showStatus(pane ? translate('newChat.sentTo', { pane }) : translate('newChat.sentToHost'));
    return undefined;
  }

  const { level, agent, cwd }: NewChatOptions = request.options ?? {};
  const { tags } = (deps.latest?.() ?? request).choices.form;
  // The chat has started, whatever becomes of these.
  void Promise.allSettled([
    deps.micAsk !== undefined && answerMicAsk(deps.micAsk, session),
    level && level !== answer.level && setSessionPriority(session, level),
    tags.length > 0 && setSessionTags(session, tags, undefined, true),
  ]);
  handOver(session, { text: message, sentAt, answer, begins: true });
  const title = answer.title || cut(text, maxTitleLength);
  const fresh = (answer.agent || agent || request.agent) === 'claude';
  return { session, room: false, state: { title, fresh, cwd } };
}

/** Sends a text to a person, starting the chat with them if this way has none yet. */
async function textPerson(text: string, { choices, way }: NewChatRequest, { showStatus, onLeave }: StartDeps) {
  const { server, person } = choices;
  if (!person || !way) throw new Error(translate('newChat.textPickWay', { name: person?.name }));
  const prepare = async () => {
    const { session, title } = way.room
      ? { session: way.room, title: '' }
      : await startTextChat(person.id, way.service, way.address, { server });
    if (!isBridgedSession(session)) rememberThreadServer(session, server);
    return { session, title, message: await carryFilesToThread(text, session, showStatus) };
  };
  const { session, title, message } = await unlessPageUnloads(prepare()).catch((error) => {
    // Without its status, as the words can't have arrived, whether or not this got an answer.
    throw new Error(errorText(error));
  });
  onLeave?.();
  const sentAt = nowSeconds();
  handOver(session, { text: message, sentAt, answer: await sendReply(session, message) });
  return { session, room: true, state: { title: title || person.name } } satisfies StartedChat;
}

/** Starts a chat with its first message. */
const startChat = (text: string, request: NewChatRequest, deps: StartDeps): Promise<StartedChat | undefined> =>
  request.choices.person ? textPerson(text, request, deps) : startAgentChat(text, request, deps);

/**
 * Starts a chat with words that are stored until the server has them. If it refuses, they return to their box with all that
 * they were for. If another message stands there, or nobody knows whether they arrived, they wait above it. Resolves to null
 * if they didn't leave, because a file for them failed or the user gave them up.
 */
export async function sendFirstMessage(
  text: string,
  request: NewChatRequest,
  deps: StartDeps,
  how?: Pick<SendContext, 'fromBox' | 'replaces'>,
): Promise<StartedChat | undefined | null> {
  const box = boxOf(newChatDraftKey);
  const unsent = how?.fromBox ? box.message().unsent : undefined;
  const waiting = { text, chat: request, unsent, waitsFor: pendingFilesIn(text).map(baseName) };
  const id = addSend(newChatDraftKey, waiting, { ...how, aside: true });
  const draft = box.draftId();
  // Other words that have taken the box since are for a chat of their own.
  const latest = () => (box.draftId() === draft ? deps.latest?.() : undefined);
  const whole = await messageReady(newChatDraftKey, id);
  if (!whole) return null;
  const clear = () => patchSend(newChatDraftKey, id, { waitsFor: undefined });
  const onLeave = () => {
    if (!findSend(newChatDraftKey, id)) throw new DOMException('', 'AbortError');
    clear();
  };
  const start = () => startChat(whole.text, request, { ...deps, latest, onLeave }).finally(clear);
  // A person's chat may have to be found first, and nothing has left by then.
  const outgoing = { text: whole.text, chat: request, unsent, waitsFor: request.choices.person && [] };
  return sendAside(newChatDraftKey, outgoing, start, { replaces: id }).catch((error) => {
    if (isAbort(error)) return null;
    throw error;
  });
}

/** The way to a chat that is ready. */
export const startedWay = ({ session, state }: StartedChat) => ({
  path: threadPath(session),
  state,
  offer: translate('newChat.ready', { words: clip(state.title, maxTitleLength) }),
});
