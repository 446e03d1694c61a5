import { useLocation, useNavigate } from 'react-router';
import type { ViewOptions } from '~/conversation/kit/runtime';
import { readArrival } from '~/conversation/thread/page/navigation/arrival';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { stopSession } from '~/core/api/conversations/conversations';
import { errorText } from '~/core/net/apiError';
import type { Approval } from '~/core/thread/messageTypes';
import type { ThreadVoice } from './input/useVoiceMachines';

/** What the page's view needs to talk with the thread. */
export function useThreadVoice(approval: Approval | null, onResync: () => void): ThreadVoice {
  const { session, row, voiceMode, showNote } = useThreadPage();
  const onInterrupt = () =>
    stopSession({ session, speech: 'silence' }).catch((error) => {
      showNote({ text: errorText(error), failed: true });
      return Promise.reject(error);
    });
  const question = approval?.kind === 'question' ? approval : undefined;
  return {
    question,
    asks: approval,
    quiet: row?.speech === 'quiet',
    onInterrupt,
    onVoiceMode: voiceMode.set,
    onResync,
  };
}

/** The view's options for a launch that asks to listen. They can change while the page is open. */
export function useLaunchOptions(): ViewOptions {
  const { dock } = useThreadPage();
  const navigate = useNavigate();
  const { start } = readArrival(useLocation().state);
  if (dock) return { docked: true, start: dock.start };
  const toNewChat = (text: string) => void navigate('/new', { state: { carry: { text, at: Date.now() } } });
  return {
    start,
    // The assistant key opens the last thread, and the words may have been meant for another place.
    onNewChatInstead: start?.kind === 'assist' ? toNewChat : undefined,
  };
}
