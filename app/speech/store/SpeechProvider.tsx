import { createContext, type ReactNode, useEffect } from 'react';
import { useCurrentPairingKey, useDemoMode, usePaired } from '~/core/servers/pairingHooks';
import { startLazily } from '~/lib/async/lazyPart';
import { useContentShown } from '~/shell/start/firstContent';

/** True below `SpeechProvider`. A test that wants no polling provides it directly. */
export const InSpeechProvider = createContext(false);
/** True below `OrgListenProvider`. */
export const InOrgListenProvider = createContext(false);

const loadSpeech = async () => (await import('./speech')).startSpeech;
/** The thread that a key outside the page answers, if something was read as it was pressed. */
export const spokenThread = async (pressedAt: number) => (await import('./speech')).speech.spokenUnseen(pressedAt);

const loadOrgListen = async () => (await import('~/speech/listen/OrgListenStore')).startOrgListen;

/** Names the server that is followed; empty without one. */
function useServerKey(): string {
  const pairing = useCurrentPairingKey();
  const paired = usePaired();
  const demo = useDemoMode();
  if (demo) return 'demo';
  return paired ? pairing : '';
}

/** Keeps the speech store running, and restarts it for another server. */
export function SpeechProvider({ children }: { children: ReactNode }) {
  const server = useServerKey();
  useEffect(() => (server ? startLazily(loadSpeech) : undefined), [server]);
  return <InSpeechProvider value>{children}</InSpeechProvider>;
}

/** Keeps the player of notes and documents running, and restarts it for another server. The demo has none. */
export function OrgListenProvider({ children }: { children: ReactNode }) {
  const key = useServerKey();
  // Its code shares a file with other screens, which an opened conversation should not wait for.
  const server = useContentShown() ? key : '';
  useEffect(() => (server && server !== 'demo' ? startLazily(loadOrgListen) : undefined), [server]);
  return <InOrgListenProvider value>{children}</InOrgListenProvider>;
}
