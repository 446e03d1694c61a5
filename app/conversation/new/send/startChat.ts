import { askNewChat, discardSession, type NewChatOptions, sendReply } from '~/core/api/conversations/conversations';
import { setSessionPriority, setSessionTags } from '~/core/api/conversations/sessionMarks';
import { startTextChat, type TextOption } from '~/core/api/people/contacts';
import { answerMicAsk } from '~/core/api/speech/micAsk';
import { addHeldSend } from '~/core/thread/sends';
import { type TextKey, translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { lookingAtLine, type PageContextInfo } from '~/shell/ask/pageInView';
import { carryFiles, carryFilesToThread } from './carryFiles';

const maxReasks = 3;
const maxTitleLength = 60;

/** The form at one moment. */
export interface Choices {
  outcome: { options?: NewChatOptions; problem?: TextKey };
  /** The place's label; empty for the default place. */
  where: string;
  agent: string;
  tags: string[];
}

export interface AgentChatDeps {
  /** Read again after every answer, because the form stays live while a request is under way. */
  choices: () => Choices;
  server: string;
  about?: PageContextInfo;
  micAsk?: Id;
  showStatus: (text: string) => void;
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
async function askFollowingChanges(message: string, first: NewChatOptions, deps: AgentChatDeps) {
  const { server } = deps;
  let options = first;
  for (let reasks = 0; ; reasks += 1) {
    const answer = await askNewChat(message, { ...options, server });
    if (!answer.session) return { answer, options };
    const { outcome, where } = deps.choices();
    const changed = reasks < maxReasks && !sameJson(outcome.options, options) && outcome.options;
    if (!changed || !(await succeeds(discardSession(answer.session)))) return { answer, options };
    options = changed;
    deps.showStatus(translate('newChat.moving', { where: where || translate('newChat.defaultPlace') }));
  }
}

/** Starts a chat with an agent. Returns nothing if the server took the words but can't name their session yet. */
export async function startAgentChat(text: string, deps: AgentChatDeps): Promise<StartedChat | undefined> {
  const { options: first = {}, problem } = deps.choices().outcome;
  if (problem) throw new Error(translate(problem));
  const carried = await carryFiles(text, deps.server, deps.showStatus);
  const message = deps.about ? `${lookingAtLine(deps.about)}\n\n${carried}` : carried;
  const { answer, options } = await askFollowingChanges(message, first, deps);
  const { session, pane } = answer;
  if (!session) {
    deps.showStatus(pane ? translate('newChat.sentTo', { pane }) : translate('newChat.sentToHost'));
    return undefined;
  }

  const { tags, agent } = deps.choices();
  // The chat has started, whatever becomes of these.
  void Promise.allSettled([
    deps.micAsk !== undefined && answerMicAsk(deps.micAsk, session),
    options.level && options.level !== answer.level && setSessionPriority(session, options.level),
    tags.length > 0 && setSessionTags(session, tags, undefined, true),
  ]);
  if (answer.held) addHeldSend(session, message, answer.busy ? 'busy' : 'held');
  const title = answer.title || text.slice(0, maxTitleLength);
  const fresh = (answer.agent || options.agent || agent) === 'claude';
  return { session, room: false, state: { title, fresh, cwd: options.cwd } };
}

/** Sends a text to a person, starting the chat with them if this way has none yet. */
export async function textPerson(
  text: string,
  person: { id: string; name: string },
  way: TextOption | undefined,
  showStatus: (text: string) => void,
) {
  if (!way) throw new Error(translate('newChat.textPickWay', { name: person.name }));
  const { session, title } = way.room
    ? { session: way.room, title: '' }
    : await startTextChat(person.id, way.service, way.address);
  await sendReply(session, await carryFilesToThread(text, session, showStatus));
  return { session, room: true, state: { title: title || person.name } } satisfies StartedChat;
}
