import { createContext, use, useLayoutEffect, useState } from 'react';
import { knownMove } from '~/core/net/routing/moved';
import { notePageOpened } from '~/core/net/routing/serviceServers';
import { useStore } from '~/lib/store';
import { choicesHere, pairingAt, useCurrentServerBase } from './pairings';
import { isDemoMode } from './serverBase';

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

/** The settings lead from one page to the next, and say on the first whose they are. */
const areOneThing = (path: string, other: string) => [path, other].every((one) => /^\/settings(\/|$)/.test(one));

/** The server that the page at a path keeps for as long as it is open and that server is paired. */
export function useOpenedServer(path: string): string {
  const current = useCurrentServerBase();
  const choice = useStore(choicesHere);
  const [opened, setOpened] = useState({ path, choice, server: current });
  const isPaired = opened.server === current || (!isDemoMode() && pairingAt(knownMove(opened.server) ?? opened.server));
  const isSame = opened.path === path;
  const stays = isPaired && (isSame || (opened.choice === choice && areOneThing(opened.path, path)));
  const server = stays ? opened.server : current;
  if (!stays || !isSame) setOpened({ path, choice, server });
  // Before the page asks for anything.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page is one
  useLayoutEffect(notePageOpened, [path]);
  return server;
}
