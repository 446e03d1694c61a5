/*
 * Works out what a server is for from its feature flags, and supplies the title and icon for each
 * kind. The hook requests the flags in an effect and reads them through another hook, so the kind
 * can change after the first render.
 */
import { type LucideIcon, MessageCircle, Server, Smartphone } from 'lucide-react';
import { useEffect } from 'react';
import { useServerFeatures } from '~/core/net/features/featureHooks';
import { type FeatureFlags, refreshFeatures, refreshFeaturesOf } from '~/core/net/features/features';
import { phoneBridgesBase } from '~/core/net/request';
import type { TextKey } from '~/i18n/runtime';

type ServerKind = 'phone' | 'chats' | 'agents';

/** What a server is for: the phone's own chats, chats with people, or (by default) agents. */
function serverKind(base: string, flags?: Pick<FeatureFlags, 'agents'> | null): ServerKind {
  if (base === phoneBridgesBase) return 'phone';
  // A missing flag counts as having agents; only `false` makes the kind `chats`.
  return flags?.agents === false ? 'chats' : 'agents';
}

/** `serverKind` as a hook, which also requests the server's features. */
export function useServerKind({ base, current }: { base: string; current: boolean }): ServerKind {
  useEffect(() => {
    // No request is made for the phone's base, whose kind doesn't depend on flags.
    if (base !== phoneBridgesBase) void (current ? refreshFeatures() : refreshFeaturesOf(base));
  }, [base, current]);
  return serverKind(base, useServerFeatures(base));
}

export const serverKindTitles: Record<ServerKind, TextKey> = {
  phone: 'threads.serverKindPhone',
  chats: 'threads.serverKindChats',
  agents: 'threads.serverKindAgents',
};

const icons: Record<ServerKind, LucideIcon> = { phone: Smartphone, chats: MessageCircle, agents: Server };

export function ServerKindIcon({ kind }: { kind: ServerKind }) {
  const Icon = icons[kind];
  return <Icon className="ico server-kind" data-kind={kind} aria-hidden="true" />;
}
