import { useState } from 'react';
import { settingsServer } from '~/core/net/routing/pinnedServers';
import { serverInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';

/** The server whose settings a page shows. */
interface ChosenServer {
  /** Its address, which goes into every call of the page. */
  at: string;
  /** Its name; empty for the current server. */
  name: string;
}

function readChosenServer(): ChosenServer {
  const chosen = settingsServer();
  return { at: chosen ?? currentServerBase(), name: (chosen && serverInUse(chosen)?.name) ?? '' };
}

/** The server that was chosen for the settings when the page opened. Another tab may choose another one meanwhile. */
export const useChosenServer = (): ChosenServer => useState(readChosenServer)[0];
