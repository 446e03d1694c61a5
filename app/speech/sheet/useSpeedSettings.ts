import { useEffect } from 'react';
import { type SpeedReset, saveSpeedReset } from '~/core/api/speech/speechSettings';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useLoad } from '~/lib/async/useLoad';
import { replyServer, speech } from '~/speech/store/speech';
import { speedSettings } from '~/speech/store/speedSettings';
import { useSavedAt } from '~/speech/store/useSavedAt';
import { useSpeech } from '~/speech/store/useSpeech';

/** What a chosen speed applies to, in the order shown. */
export const speedScopes = ['all', 'thread', 'reply'] as const;
export type SpeedScope = (typeof speedScopes)[number];

export const speedScopeSettings = (scope: SpeedScope) => ({ reset: scope === 'reply', per_thread: scope === 'thread' });

export function speedScopeOf({ reset, per_thread }: SpeedReset): SpeedScope {
  if (per_thread) return 'thread';
  return reset ? 'reply' : 'all';
}

const noChange: Partial<SpeedReset> = {};

/** A server's speed settings, with a change shown while it is saved. It follows what other editors save. */
export function useSpeedSettings(server: string) {
  const load = useLoad(['speed settings', serverKeyAt(server)], () => speedSettings.load(server));
  const stored = speedSettings.useValue(server);
  const change = useSavedAt(server, noChange, async () => noChange);
  const save = (wanted: Partial<SpeedReset>) => {
    const send = async () => {
      await speedSettings.save(server, saveSpeedReset(wanted, server));
      return noChange;
    };
    change.set((now) => ({ ...now, ...wanted }), { field: Object.keys(wanted).join(), send });
  };
  return {
    settings: load.data && stored ? { ...stored, ...change.value } : undefined,
    unreadable: load.error !== undefined,
    save,
    busy: change.saving,
    error: change.error,
  };
}

/** The scope alone, on the server whose speech is followed; undefined while unknown, and where there are no scopes. */
export function useSpeedScope() {
  const { settings, save, error } = useSpeedSettings(useSpeech(replyServer));
  // The phone's card has no place for it.
  useEffect(() => void (error && speech.fail(error)), [error]);
  const scope = settings?.start === undefined ? undefined : speedScopeOf(settings);
  const set = (next: SpeedScope) => {
    if (scope && scope !== next) save(speedScopeSettings(next));
  };
  return { scope, set };
}
