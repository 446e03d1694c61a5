import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useThreadActions } from '~/conversation/actions/context';
import { readArrival } from '~/conversation/context/arrival';
import { useThreadPage } from '~/conversation/context/pageContext';
import type { ViewOptions } from '~/conversation/context/threadRuntime';
import { newChatWith } from '~/conversation/new/route';
import type { ReadAnswer } from '~/core/api/conversations/sessionMarks';
import { errorText } from '~/core/model/apiError';
import type { Approval } from '~/core/model/messageTypes';
import type { LiveThread } from '~/core/thread/LiveThread';
import { createStore } from '~/lib/store';
import type { ThreadVoice } from './input/useVoiceMachines';
import { useKeepReading } from './reading/KeepReading';

export type PageVoice = ReturnType<typeof usePageVoice>;

/** The speech and read state that the pieces of a thread page share. All of it keeps its identity. */
export function usePageVoice(session: string, thread: LiveThread) {
  const [receipts] = useState(() => createStore<ReadAnswer | null>(null));
  const [voiceMode] = useState(() => createStore(false));
  return {
    /** What the server last said about a room's read receipts. */
    receipts,
    /** Hands-free is on, so the agent should reply for the ear. */
    voiceMode,
    keepReading: useKeepReading(session, thread),
  };
}

/** What the page's view needs to talk with the thread. */
export function useThreadVoice(approval: Approval | null, onResync: () => void): ThreadVoice {
  const { row, voiceMode, showNote } = useThreadPage();
  const actions = useThreadActions();
  const onInterrupt = () =>
    actions.stopTurn('silence').catch((error) => {
      showNote({ text: errorText(error), failed: true });
      return Promise.reject(error);
    });
  return {
    asks: approval,
    quiet: row?.speech === 'quiet',
    onInterrupt,
    onVoiceMode: voiceMode.set,
    onResync,
  };
}

/** The view's options for a launch that asks to listen. They can change while the page is open. */
export function useLaunchOptions(): ViewOptions {
  const { session, dock } = useThreadPage();
  const navigate = useNavigate();
  const { start } = readArrival(useLocation().state);
  if (dock) return { docked: true, start: dock.start };
  const toNewChat = (text: string) => {
    const { path, state } = newChatWith(text, session);
    void navigate(path, { state });
  };
  return {
    start,
    // The assistant key opens the last thread, and the words may have been meant for another place.
    onNewChatInstead: start?.kind === 'assist' ? toNewChat : undefined,
  };
}
