import { fetchSpeedReset, type SpeedReset, saveSpeedReset, speedSettings } from '~/core/api/speech/speechSettings';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { useStore } from '~/lib/store';

/** What a chosen speed applies to, in the order shown. */
export const speedScopes = ['all', 'thread', 'reply'] as const;
export type SpeedScope = (typeof speedScopes)[number];

export const speedScopeSettings = (scope: SpeedScope) => ({ reset: scope === 'reply', per_thread: scope === 'thread' });

export function speedScopeOf({ reset, per_thread }: SpeedReset): SpeedScope {
  if (per_thread) return 'thread';
  return reset ? 'reply' : 'all';
}

const noChange: Partial<SpeedReset> = {};

async function saveChange(change: Partial<SpeedReset>) {
  await saveSpeedReset(change);
  return noChange;
}

/** The server's speed settings, with a change shown while it is saved. It follows what other editors save. */
export function useSpeedSettings() {
  const load = useLoad('speed settings', fetchSpeedReset);
  const stored = useStore(speedSettings);
  const change = useSaved(noChange, saveChange);
  return {
    settings: load.data && stored ? { ...stored, ...change.value } : undefined,
    unreadable: load.error !== undefined,
    save: change.set,
    busy: change.saving,
    error: change.error,
  };
}

/** The scope alone; undefined while unknown, and on a server that has no scopes. */
export function useSpeedScope() {
  const { settings, save } = useSpeedSettings();
  const scope = settings?.start === undefined ? undefined : speedScopeOf(settings);
  const set = (next: SpeedScope) => {
    if (scope && scope !== next) save(speedScopeSettings(next));
  };
  return { scope, set };
}
