import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { markEyesFreeLaunch, onHandsFreeKey } from '~/core/native/eyesFree';
import { isPaired } from '~/core/pairing/pairings';
import { spokenSession } from '~/core/speech/spokenNow';
import { useThreadOnScreen } from './useThreadOnScreen';

/** The phone's hands-free key starts a reply to the thread being read aloud, or else to the open one. */
export function useHandsFreeKey(): void {
  const navigate = useNavigate();
  const { session, listenAgain } = useThreadOnScreen();

  const onHandsFree = useEffectEvent((at: number) => {
    const target = spokenSession() || session;
    if (!target || !isPaired()) return;
    markEyesFreeLaunch(at);
    if (target === session) listenAgain(at);
    else void navigate(threadPath(target), { state: { assist: at } });
  });
  useEffect(() => onHandsFreeKey((at) => onHandsFree(at)), []);
}
