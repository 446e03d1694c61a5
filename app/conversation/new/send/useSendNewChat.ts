import { useLayoutEffect, useRef } from 'react';
import { type NavigateFunction, useNavigate } from 'react-router';
import { findComposerBox, focusComposerSoon, openWhenShown } from '~/composer/composerBox';
import type { Composer } from '~/composer/useComposer';
import { giveBackCarried } from '~/conversation/context/newChat';
import type { OnSend } from '~/conversation/context/useSending';
import type { NewChatEntry } from '~/conversation/new/entry';
import { isOnNewChat } from '~/conversation/new/route';
import { refTo } from '~/core/api/conversations/refs';
import { pageId } from '~/core/device/livePages';
import { errorText } from '~/core/model/apiError';
import type { NewChatChoices, NewChatRequest } from '~/core/model/newChatChoices';
import { openBubble } from '~/core/native/notify/bubbles';
import { threadInPath, threadPath } from '~/core/net/links/threadLinks';
import { threadServer } from '~/core/net/routing/threadServers';
import { shortQuote, unsentNews } from '~/core/notices/lateNews';
import { openPath } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { boxChoices, newChatDraftKey, readDraft } from '~/core/sessions/drafts/drafts';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { isFailedMessage, loadPendingSends, sendAside } from '~/core/sessions/sends/sends';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { useTranslate } from '~/i18n/runtime';
import type { ReadableStore } from '~/lib/store';
import { historyIndex } from '~/shell/nav/back/goBack';
import { useFollow } from '~/shell/notices/useFollow';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { pageSelector } from '~/shell/pageSelectors';
import { carryFilesToThread } from './carryFiles';
import { type StartedChat, sendFirstMessage, startedWay } from './startChat';

/** Opens the thread in place of the new-chat screen, or as a bubble over the screen before it. */
async function openStarted(
  { session, room, state }: StartedChat,
  asBubble: boolean,
  isOpen: () => boolean,
  navigate: NavigateFunction,
) {
  const floats = asBubble && !threadServer(session) && (await openBubble(session, state.title, room)) === 'ok';
  if (!isOpen()) return undefined;
  if (!floats) return navigate(threadPath(session), { replace: true, state });
  return historyIndex() > 0 ? navigate(-1) : navigate('/chats', { replace: true });
}

/** Whether words of the second kind can follow those of the first into their chat. */
const isForSame = (one: NewChatChoices, other: NewChatChoices) => one.person?.id === other.person?.id;

interface ChatUnderWay {
  choices: NewChatChoices;
  isOpening?: boolean;
}

interface SendInput {
  entry: NewChatEntry;
  composer: Composer;
  /** What the words would begin now. */
  request: NewChatRequest | undefined;
  /** Why they can't begin anything yet. */
  problem: string;
  /** Hands-free is on. It goes on in the thread that opens. */
  voiceMode: ReadableStore<boolean>;
  showStatus: (status: StatusNote | null) => void;
}

/** The ways in which words leave the new-chat screen: sent, moved into a thread, or back to where they came from. */
export function useSendNewChat(input: SendInput) {
  const { entry, composer, request, problem, voiceMode, showStatus } = input;
  const t = useTranslate();
  const navigate = useNavigate();
  const follow = useFollow();
  const followChat = useFollow({ own: `${pageSelector.composerText}, .new-choices` });
  /** The chats on their way. One that has started is being opened, which may take a while. */
  const underWay = useRef<ChatUnderWay[]>([]);
  const onLeave = useRef(() => {});
  // A layout effect, as the box then still has the focus.
  useLayoutEffect(() => () => onLeave.current(), []);
  const latest = useRef(request);
  useLayoutEffect(() => {
    latest.current = request;
  });

  const { brought, micAsk, bubble } = entry;
  // A layout effect, so that the words are in the thread's draft before its composer reads that.
  useLayoutEffect(
    () => () => {
      if (brought && !isOnNewChat()) giveBackCarried(brought);
    },
    [brought],
  );

  const showStep = (text: string) => showStatus({ text });

  const box = boxOf(newChatDraftKey);
  /** Whoever writes to somebody else by now goes on with that. */
  const isFreeFor = (choices: NewChatChoices) => isForSame(boxChoices(newChatDraftKey) ?? choices, choices);
  const open = async (started: StartedChat, chat: ChatUnderWay, isOpen: () => boolean) => {
    chat.isOpening = true;
    onLeave.current = () => {
      // What is typed until the chat shows goes along, in one piece. Another tab may write in the same box.
      if (readDraft(newChatDraftKey).page === pageId() && isFreeFor(chat.choices)) {
        boxOf(started.session).put({ text: box.text() });
        box.take();
      }
      const field = findComposerBox();
      if (document.activeElement !== field || threadInPath(openPath())?.session !== started.session) return;
      focusComposerSoon(field ? field.value.length - field.selectionEnd : 0);
    };
    const listen: ListenRequest = { kind: 'handsFree', at: Date.now(), awaitsReply: true };
    const state = voiceMode.get() ? { ...started.state, start: listen } : started.state;
    await openStarted({ ...started, state }, bubble, isOpen, navigate);
  };

  /** Resolves to whether the words were sent. */
  const sendNewChat: OnSend = async (text, { fromBox, replaces }) => {
    // A second message waits in the box, and goes along into the chat that opens.
    const isCancelled = !loadPendingSends(newChatDraftKey).some(({ state }) => state === 'sending');
    const isStarting = ({ choices }: ChatUnderWay) => !isCancelled && (!request || isForSame(choices, request.choices));
    if (underWay.current.some((chat) => chat.isOpening || isStarting(chat))) {
      if (text.trim()) showStatus({ text: t('newChat.stillStarting') });
      return false;
    }
    if (!request) {
      showStatus({ text: problem, failed: true });
      return false;
    }
    const { choices } = request;
    const { person } = choices;
    const followed = followChat(text);
    const chat: ChatUnderWay = { choices };
    underWay.current.push(chat);
    showStatus({ text: t(person ? 'thread.sending' : 'newChat.opening') });
    try {
      const deps = { latest: () => latest.current, micAsk, showStatus: showStep };
      const started = await sendFirstMessage(text, request, deps, { fromBox, replaces });
      if (started === null) {
        showStatus(null);
        return false;
      }
      if (!started) return true;
      if (!isFreeFor(choices)) followed.leave();
      if (followed.isAwaited()) await open(started, chat, followed.isAwaited);
      else if (!person) followed.goTo(startedWay(started));
      return true;
    } catch (error) {
      // A message that stands above the box says so itself.
      showStatus(isFailedMessage(newChatDraftKey, text) ? null : { text: errorText(error), failed: true });
      followed.tellIfLeft(unsentNews(newChatDraftKey, { text, chat: request }, error));
      return false;
    } finally {
      // Whoever has turned away meanwhile may begin another one.
      if (!chat.isOpening || isOnNewChat()) underWay.current = underWay.current.filter((one) => one !== chat);
    }
  };

  /** Mentions a thread at the caret, or moves what was typed into that thread's box and opens it. */
  const sendWordsToThread = async ({ session, title }: PickEntry, insert: boolean) => {
    if (insert) return composer.handle.insert(refTo(title, session));
    const words = box.text().trim();
    if (!words) return showStatus({ text: t('newChat.sendWordsNone') });
    const followed = follow();
    const move = async () => boxOf(session).put({ text: await carryFilesToThread(words, session, showStep) });
    try {
      await sendAside(newChatDraftKey, { text: words }, move);
    } catch (error) {
      const why = errorText(error);
      showStatus({ text: why, failed: true });
      const news = unsentNews(newChatDraftKey, { text: words }, why);
      followed.tellIfLeft({ ...news, text: t('thread.moveFailed', { words: shortQuote(words), why }) });
      return;
    }
    if (followed.isAwaited()) openWhenShown(session);
    followed.goTo({ path: threadPath(session), state: { title }, offer: t('thread.messageMoved', { title }) });
  };
  return { sendNewChat, sendWordsToThread };
}
