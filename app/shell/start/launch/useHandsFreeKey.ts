/*
 * Turns a press of the hands-free key into a listen request marked as eyes-free. A thread that is
 * already on screen is asked to listen in place; another is opened with the request in its router
 * state. Without a thread to answer, or unpaired, the press is dropped.
 */
import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { onHandsFreeKey } from '~/core/native/assist';
import { isPaired } from '~/core/pairing/pairings';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { spokenSession } from '~/core/speech/speechState';
import { useThreadOnScreen } from './useThreadOnScreen';

/** The phone's hands-free key starts a reply to the thread being read aloud, or else to the open one. */
export function useHandsFreeKey(): void {
  const navigate = useNavigate();
  const { session, listenAgain } = useThreadOnScreen();

  const onHandsFree = useEffectEvent((at: number) => {
    const target = spokenSession() || session;
    if (!target || !isPaired()) return;
    const start: ListenRequest = { kind: 'assist', at, eyesFree: true };
    if (target === session) listenAgain(start);
    else void navigate(threadPath(target), { state: { start } });
  });
  // Subscribes once; the effect event still sees the latest render's thread.
  useEffect(() => onHandsFreeKey((at) => onHandsFree(at)), []);
}
