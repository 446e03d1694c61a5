import * as v from 'valibot';
import { knownMove } from '~/core/net/routing/moved';
import { type Store, storedStore, textCodec } from '~/lib/store';

const number = storedStore('mivora.webSpeechSeq', v.number(), 0);
/** The server that numbered that frame. */
const numberedBy = storedStore('mivora.webSpeechSeqServer', v.string(), '', textCodec);

/** The number of the last speech frame that this browser has applied; 0 for a server that it has not played yet. */
export function lastFrameOf(server: string): Store<number> {
  const before = numberedBy.get();
  if (before && (knownMove(before) ?? before) !== server) number.set(0);
  numberedBy.set(server);
  return number;
}
