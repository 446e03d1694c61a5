import { useEffect } from 'react';
import { fetchSpeechDefault } from '~/core/api/speech/speechSettings';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { createStore, useStore } from '~/lib/store';

/** The default level, which needs no badge. */
export const usualSpeechLevel = 'pocket';

interface SpeechDefault {
  level: string;
  /** False while nobody has chosen. */
  isSet: boolean;
}

/** Each server's default speech level, where known. */
const defaults = createStore<Record<string, SpeechDefault>>({});

/** Records a server's default level: as it answered, or as the user has just chosen it. */
export function setSpeechDefault(level: string, isSet = true, base = currentServerBase()): void {
  defaults.set((known) => {
    const before = known[base];
    return before?.level === level && before.isSet === isSet ? known : { ...known, [base]: { level, isSet } };
  });
}

const refresh = oncePerMinute(async (base) => {
  const before = defaults.get()[base];
  const { level, set } = await fetchSpeechDefault({ at: base });
  // A choice that the user has made meanwhile is newer.
  if (defaults.get()[base] === before) setSpeechDefault(level, set, base);
});

/** A server's default level, the current one's unless another is named; null until it is known. */
export function useSpeechDefault(server?: string | null): string | null {
  const current = useCurrentServerBase();
  const base = server ?? current;
  useEffect(() => void refresh(base), [base]);
  return useStore(defaults, (known) => known[base]?.level || null);
}

export function useSpeechDefaultSet(): boolean {
  const base = useCurrentServerBase();
  return useStore(defaults, (known) => known[base]?.isSet ?? true);
}
