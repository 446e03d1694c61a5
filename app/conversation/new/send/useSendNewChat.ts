import { useEffect, useLayoutEffect, useRef } from 'react';
import { type NavigateFunction, useNavigate } from 'react-router';
import { useFilesReady } from '~/composer/attach/incoming';
import { focusComposerSoon } from '~/composer/composerBox';
import type { Composer } from '~/composer/useComposer';
import type { NewChatEntry } from '~/conversation/new/entry';
import { isOnNewChat } from '~/conversation/new/route';
import type { Texting } from '~/conversation/new/texting';
import { threadPath } from '~/core/links/threadLinks';
import { openBubble } from '~/core/native/notify/bubbles';
import { errorText } from '~/core/net/apiError';
import { threadServer } from '~/core/net/routing/threadServers';
import { newChatDraftKey, readDraft, writeDraft } from '~/core/sessions/drafts/drafts';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { refToken, rememberRef } from '~/core/sessions/drafts/refs';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { addToDraft, boxText, sendAside, writeBox } from '~/core/thread/sends';
import { useTranslate } from '~/i18n/runtime';
import type { ReadableStore } from '~/lib/store';
import { joinParagraphs } from '~/lib/text';
import type { PageContextInfo } from '~/shell/ask/pageInView';
import { historyIndex } from '~/shell/nav/back/goBack';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { carryFilesToThread } from './carryFiles';
import { type Choices, type StartedChat, startAgentChat, textPerson } from './startChat';

/** Opens the thread in place of the new-chat screen, or as a bubble over the screen before it. */
async function openStarted({ session, room, state }: StartedChat, asBubble: boolean, navigate: NavigateFunction) {
  const floats = asBubble && !threadServer(session) && (await openBubble(session, state.title, room)) === 'ok';
  if (!floats) return navigate(threadPath(session), { replace: true, state });
  return historyIndex() > 0 ? navigate(-1) : navigate('/chats', { replace: true });
}

/** Gives carried words back to their thread, unless the user has edited them here. */
function returnCarriedWords({ from, text, before }: NonNullable<NewChatEntry['brought']>): void {
  if (readDraft(newChatDraftKey).text.trim() !== joinParagraphs(before, text).trim()) return;
  addToDraft(from, text);
  writeDraft(newChatDraftKey, before);
}

interface SendInput {
  entry: NewChatEntry;
  server: string;
  composer: Composer;
  choices: Choices;
  texting: Texting;
  about?: PageContextInfo;
  /** Hands-free is on. It goes on in the thread that opens. */
  voiceMode: ReadableStore<boolean>;
  showStatus: (status: StatusNote) => void;
}

/** The ways in which words leave the new-chat screen: sent, moved into a thread, or back to where they came from. */
export function useSendNewChat(input: SendInput) {
  const { entry, server, composer, choices, texting, about, voiceMode, showStatus } = input;
  const t = useTranslate();
  const navigate = useNavigate();
  const progress = useRef<'unsent' | 'sending' | 'sent'>('unsent');
  /** Another new-chat screen may be open by the time the chat has started. */
  const hasLeft = useRef(false);
  const onLeave = useRef(() => {});
  useEffect(() => {
    hasLeft.current = false;
    return () => {
      hasLeft.current = true;
      onLeave.current();
    };
  }, []);
  const latestChoices = useRef(choices);
  useLayoutEffect(() => {
    latestChoices.current = choices;
  });

  const { brought, micAsk, bubble } = entry;
  // A layout effect, so that the words are in the thread's draft before its composer reads that.
  useLayoutEffect(
    () => () => {
      if (brought && progress.current === 'unsent' && !isOnNewChat()) returnCarriedWords(brought);
    },
    [brought],
  );

  const { filesReady } = useFilesReady(newChatDraftKey);
  const showStep = (text: string) => showStatus({ text });

  const start = async (text: string) => {
    const { person, way } = texting;
    const deps = { server, about, micAsk, choices: () => latestChoices.current, showStatus: showStep };
    const started = await (person ? textPerson(text, person, way, showStep) : startAgentChat(text, deps));
    if (!started || hasLeft.current) return;
    // What is typed until the chat shows goes along, in one piece.
    onLeave.current = () => {
      const typedSince = boxText(newChatDraftKey);
      if (!typedSince.trim()) return;
      addToDraft(started.session, typedSince);
      writeBox(newChatDraftKey, '');
      focusComposerSoon();
    };
    const listen: ListenRequest = { kind: 'handsFree', at: Date.now(), awaitsReply: true };
    const state = voiceMode.get() ? { ...started.state, start: listen } : started.state;
    await openStarted({ ...started, state }, bubble, navigate);
  };

  /** Resolves to whether the words were sent. */
  const sendNewChat = async (text: string): Promise<boolean> => {
    // A second message waits in the box, and goes along into the chat that opens.
    if (progress.current === 'sending') {
      if (text.trim()) showStatus({ text: t('newChat.stillStarting') });
      return false;
    }
    progress.current = 'sending';
    showStatus({ text: t('newChat.opening') });
    try {
      await sendAside(newChatDraftKey, { text }, () => start(text));
      progress.current = 'sent';
      return true;
    } catch (error) {
      progress.current = 'unsent';
      showStatus({ text: errorText(error), failed: true });
      return false;
    }
  };

  /** Mentions a thread at the caret, or moves what was typed into that thread's box and opens it. */
  const sendWordsToThread = async ({ session, title }: PickEntry, insert: boolean) => {
    if (insert) {
      rememberRef(title, session);
      return composer.handle.insert(refToken(title));
    }
    if (!(await filesReady())) return;
    const words = boxText(newChatDraftKey).trim();
    if (!words) return showStatus({ text: t('newChat.sendWordsNone') });
    progress.current = 'sent';
    const move = async () => addToDraft(session, await carryFilesToThread(words, session, showStep));
    try {
      await sendAside(newChatDraftKey, { text: words }, move);
    } catch (error) {
      progress.current = 'unsent';
      return showStatus({ text: errorText(error), failed: true });
    }
    if (!hasLeft.current) void navigate(threadPath(session), { state: { title } });
  };
  return { sendNewChat, sendWordsToThread };
}
