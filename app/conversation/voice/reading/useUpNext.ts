import { useState } from 'react';
import { sendUpNextAction } from '~/core/api/speech/speech';
import { errorText } from '~/core/net/apiError';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';

/** A thread's place in the speech queue while it waits there, and how to play it at once. `onFail` gets the reason. */
export function useUpNext(session: string, onFail: (why: string) => void) {
  const { refresh } = useSpeechActions();
  const entry = useSpeech(({ now }) => now?.up_next.find((waiting) => waiting.session === session));
  const title = useSpeech(({ now }) => (entry && now?.live && now.session !== session ? now.title : ''));
  const [played, setPlayed] = useState('');
  const [busy, setBusy] = useState(false);
  if (!entry) return undefined;

  const key = `${session}:${entry.id ?? ''}`;
  const playNow = async () => {
    setPlayed(key);
    setBusy(true);
    await sendUpNextAction(session, 'play').catch((error) => {
      setPlayed('');
      onFail(errorText(error));
    });
    setBusy(false);
    refresh();
  };
  return { key, title, on: played !== key, busy, playNow };
}
