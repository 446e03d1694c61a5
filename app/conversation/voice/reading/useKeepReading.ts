import { useEffect, useState } from 'react';
import { sendSpeechCommand } from '~/core/api/speech/speech';
import type { LiveThread } from '~/core/thread/LiveThread';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { KeepReading } from './KeepReading';
import { isSpeechHere } from './speechFacts';

const createKeepReading = (session: string, thread: LiveThread) =>
  new KeepReading({
    session,
    clock: systemClock,
    speech: speech.state,
    thread: thread.view,
    keepReading: () => sendSpeechCommand('keep-reading', undefined, { session }).catch(() => null),
    // biome-ignore lint/suspicious/noThenProperty: the server's name for the field
    replay: (id, sentence) => speech.replayId(id, sentence, { then: 'next', session }),
    stop: () => void speech.ctl('stop'),
  });

/** The keep-reading switch of a thread page. */
export function useKeepReading(session: string, thread: LiveThread): KeepReading {
  const [keepReading] = useState(() => createKeepReading(session, thread));
  useEffect(() => keepReading.start(), [keepReading]);
  return keepReading;
}

/** The switch as the player shows it: after a send that interrupted a reply, or while one is being read. */
export function useKeepControl(session: string, { state, toggle }: KeepReading) {
  const { on, busy, sent } = useStore(state);
  const isHere = useSpeech(({ now }) => isSpeechHere(now, session));
  if (sent) return { on, busy, toggle, sent: true, sentKey: sent.key };
  return isHere ? { on, toggle } : undefined;
}
