import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { onAssistLaunch } from '~/core/native/assist';
import { turnScreenOff } from '~/core/native/screen';
import { isPaired } from '~/core/pairing/pairings';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { useThreadOnScreen } from './useThreadOnScreen';

/** A second press within this time starts a new conversation instead of continuing the open one. */
const repeatMs = 20_000;

/** The phone's assistant key starts listening: in the open thread, or else in a new conversation. */
export function useAssistKey(): void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const { session, listenAgain } = useThreadOnScreen();
  const reopenedAt = useRef(0);

  const onAssist = useEffectEvent((shown: boolean, headset: boolean, dark: boolean) => {
    if (!isPaired()) {
      if (dark) void turnScreenOff();
      return;
    }
    const at = Date.now();
    const start: ListenRequest = { kind: 'assist', at, eyesFree: dark };
    const isRepeat = at - reopenedAt.current <= repeatMs;
    const continuesThread = session && (shown || headset) && !isRepeat;
    reopenedAt.current = continuesThread ? at : 0;
    if (continuesThread) listenAgain(start);
    else void navigate('/new', { replace: pathname === '/new', state: { start } });
  });
  useEffect(() => onAssistLaunch((...launch) => onAssist(...launch)), []);
}
