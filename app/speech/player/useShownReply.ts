import { useNavigate } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { useSpeech } from '~/speech/store/useSpeech';

/** Returns a function that opens a thread, handing its page the title when one is known. */
export function useOpenThread() {
  const navigate = useNavigate();
  return (session: string, title: string): void =>
    void navigate(threadPath(session), title ? { state: { title } } : {});
}

/** The reply a player shows: the one being read, else the one that just ended or, with `orKept`, ended last. */
export function useShownReply(orKept: boolean) {
  const t = useTranslate();
  const live = useSpeech(({ now }) => now?.live === true);
  const finished = useSpeech((state) => state.finished ?? (orKept ? state.kept : null));
  const liveSession = useSpeech(({ now }) => now?.session);
  const liveTitle = useSpeech(({ now }) => now?.title);
  const session = (live ? liveSession : finished?.session) ?? '';
  const { title: knownTitle } = useChanged({ session, title: (live ? liveTitle : finished?.title) ?? '' });
  const title = knownTitle || t(live ? 'speech.speaking' : 'speech.nothingPlaying');
  return { live, finished, session, title, knownTitle };
}

export type ShownReply = ReturnType<typeof useShownReply>;
