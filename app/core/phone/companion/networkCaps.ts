import { useEffect } from 'react';
import * as v from 'valibot';
import { isLocalChat, isPhoneSession } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import { localChatIdOf } from '~/core/phone/rooms/localChats';
import { localChatNetwork } from '~/core/phone/rooms/roomIds';
import { maybe } from '~/lib/data/fields';
import { createStore, useStore } from '~/lib/store';
import { waitForCompanion } from './starting';
import { companionHasVersion } from './state';
import { keptStatus, networkName } from './status';

const ways = v.picklist(['both', 'to_network', 'from_network', 'none']);
const way = v.fallback(ways, 'none');

const caps = v.object({
  mute: way,
  pin: way,
  archive: way,
  mark_unread: way,
  read: maybe(ways),
});

/** The direction in which each kind of change syncs between this app and a network. */
export interface NetworkCaps {
  id: string;
  name: string;
  caps: v.InferOutput<typeof caps>;
}

/** What the networks on the phone can do; null where none says so. */
export async function loadNetworkCaps(): Promise<NetworkCaps[] | null> {
  if (!(await companionHasVersion(2))) return null;
  const status = await waitForCompanion(keptStatus.get).catch(() => null);
  const able = (status?.networks ?? []).flatMap(({ id, name, capabilities }) =>
    capabilities ? { id, name: name || networkName(id), caps: v.parse(caps, capabilities) } : [],
  );
  return able.length ? able : null;
}

const loadEveryMs = 60_000;
const loaded = createStore<NetworkCaps[] | null>(null);
let loadedAt = Number.NEGATIVE_INFINITY;

/** The capabilities for components: the last loaded ones first, then refreshed. */
export function useNetworkCaps(): NetworkCaps[] | null {
  useEffect(() => {
    if (Date.now() - loadedAt < loadEveryMs) return;
    loadedAt = Date.now();
    void loadNetworkCaps().then(loaded.set);
  }, []);
  return useStore(loaded);
}

function networkOf(session: string, row?: Pick<SessionRow, 'network'>): string {
  const chat = isLocalChat(session) ? session : localChatIdOf(session);
  if (chat) return localChatNetwork(chat);
  return isPhoneSession(session) ? (row?.network?.id.replace(/^phone\./, '') ?? '') : '';
}

/** The capabilities of a conversation's network; null unless it lives on the phone. */
export function networkCapsFor(
  list: NetworkCaps[] | null,
  session: string,
  row?: Pick<SessionRow, 'network'>,
): NetworkCaps | null {
  const network = networkOf(session, row);
  return list?.find(({ id }) => id === network) ?? null;
}
