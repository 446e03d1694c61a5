import { useEffect, useSyncExternalStore } from 'react';
import { useAdvancedMode } from '~/core/device/switches';
import { usePageServer } from '~/core/net/pageServer';
import { refreshServices, servicesVersion } from '~/core/net/routing/services';
import { onThreadServerChange, threadServer } from '~/core/net/routing/threadServers';
import { useCurrentServerBase } from '~/core/servers/pairings';
import { useStore } from '~/lib/store';
import {
  type FeatureFlag,
  featureServer,
  featuresVersion,
  isOffered,
  refreshFeaturesOf,
  storedFeatures,
} from './features';

/**
 * The flags of a server (by default the page's own), refreshed when a screen needs them: undefined before its first
 * response, null if it has no such endpoint.
 */
export function useFeatures(server?: string | null) {
  const own = usePageServer();
  const base = server || own;
  useEffect(() => void refreshFeaturesOf(base), [base]);
  return useStore(featuresVersion, () => storedFeatures(base));
}

/** The flags of the named server or, without one, of the server that provides the feature. */
export function useFlagsFor(flag: FeatureFlag, server?: string | null) {
  const provider = useStore(servicesVersion, () => featureServer(flag));
  return useFeatures(server ?? provider);
}

/**
 * Whether a part of the app may be shown. Name the server that the part is about: a thread's own, or the one chosen for
 * the settings. Without one, it is the server that provides the feature.
 */
export function useFeature(flag: FeatureFlag, server?: string | null): boolean {
  const advanced = useAdvancedMode();
  return isOffered(flag, useFlagsFor(flag, server), advanced);
}

/** `threadServer` for components. */
export function useThreadServer(session: string): string | null {
  const subscribe = (listener: () => void) => onThreadServerChange(session, listener);
  return useSyncExternalStore(subscribe, () => threadServer(session));
}

/** Keeps the registry of services up to date while the app is open. */
export function useServicesRefresh(): void {
  const offered = useFeature('services');
  const base = useCurrentServerBase();
  useEffect(() => {
    if (offered && base) void refreshServices();
  }, [offered, base]);
}
