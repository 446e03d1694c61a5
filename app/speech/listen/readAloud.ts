import { listenDoc } from '~/core/api/organiser/org';
import { orgListen } from './OrgListenStore';
import { forgetTextRead } from './useTextRead';

/** Has a document read aloud by the server that holds it, and the player follow that. */
export async function readAloud(doc: string, server: string): Promise<void> {
  const started = await listenDoc(doc, undefined, server);
  orgListen.set({ ...started, doc: started.doc || doc }, server);
  forgetTextRead();
}
