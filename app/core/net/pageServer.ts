import { createContext, use, useLayoutEffect, useState } from 'react';
import { holdServer, pairingWith } from '~/core/net/routing/byServer';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { notePageOpened } from '~/core/net/routing/serviceServers';
import { pairingStore } from '~/core/servers/pairingStore';
import { choicesHere, useCurrentServerBase } from '~/core/servers/pairings';
import { useStore } from '~/lib/store';

/**
 * The server whose things a part of the app shows. A screen has the one that was current when it opened, a conversation
 * the one that holds it. What is pressed there goes to that one, whichever another tab makes the current one meanwhile.
 */
export const ServerContext = createContext('');

/** The server of the screen around a component; outside all screens, the current one. */
export function usePageServer(): string {
  const current = useCurrentServerBase();
  return use(ServerContext) || current;
}

/** The present time in seconds on the clock of that server, for the ages of what it has told. */
export const usePageNow = (stepSeconds: number): number => useServerNowAt(stepSeconds, usePageServer());

/** The settings lead from one page to the next, and say on the first whose they are. */
const areOneThing = (path: string, other: string) => [path, other].every((one) => /^\/settings(\/|$)/.test(one));

/** The server that the page at a path keeps for as long as it is open and that server is paired. */
export function useOpenedServer(path: string): string {
  const current = useCurrentServerBase();
  const choice = useStore(choicesHere);
  const [opened, setOpened] = useState(() => ({ path, choice, find: holdServer(current) }));
  const held = useStore(pairingStore, opened.find);
  const isPaired = useStore(pairingStore, () => held === current || pairingWith(held) !== undefined);
  const isSame = opened.path === path;
  const stays = isPaired && (isSame || (opened.choice === choice && areOneThing(opened.path, path)));
  if (!stays || !isSame) setOpened({ path, choice, find: stays ? opened.find : holdServer(current) });
  // Before the page asks for anything.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page is one
  useLayoutEffect(notePageOpened, [path]);
  return stays ? held : current;
}
