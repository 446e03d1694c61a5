import { useEffect } from 'react';
import { fetchSpeechDefault } from '~/core/api/speech/speechSettings';
import { byServer } from '~/core/net/routing/byServer';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { createStore } from '~/lib/store';

/** The default level, which needs no badge. */
export const usualSpeechLevel = 'pocket';

interface SpeechDefault {
  level: string;
  /** False while nobody has chosen. */
  isSet: boolean;
}

/** Each server's default speech level; null until it is known. */
const defaults = byServer(createStore<Readonly<Record<string, SpeechDefault | null>>>({}), null);

/** Records a server's default level: as it answered, or as the user has just chosen it. */
export const setSpeechDefault = (level: string, isSet: boolean, server: string) =>
  defaults.set(server, (now) => (now?.level === level && now.isSet === isSet ? now : { level, isSet }));

const refresh = oncePerMinute(async (server) => {
  const before = defaults.get(server);
  const { level, set } = await fetchSpeechDefault({ server });
  // A choice that the user has made meanwhile is newer.
  if (defaults.get(server) === before) setSpeechDefault(level, set, server);
});

/** What is known of a server's default level. */
function useKnownDefault(server: string): SpeechDefault | null {
  useEffect(() => void refresh(server), [server]);
  return defaults.useValue(server);
}

/** A server's default level; null until it is known, and without a server. */
export const useSpeechDefault = (server = ''): string | null => useKnownDefault(server)?.level || null;

/** A server's default level; null until it is known, and if nobody has chosen it. */
export function useChosenSpeechDefault(server: string): string | null {
  const known = useKnownDefault(server);
  return known?.isSet ? known.level : null;
}
