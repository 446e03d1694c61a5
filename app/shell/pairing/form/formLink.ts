import { type PairLink, parsePairLink } from '~/core/pairing/pair/pair';
import type { TextKey } from '~/i18n/runtime';
import type { PairingState } from '~/shell/pairing/pairingState';

type Form = Pick<PairingState, 'server' | 'link' | 'code' | 'opened'>;

/** Japanese keyboards write wide letters and digits. */
const plain = (typed: string) => typed.normalize('NFKC').trim();

/** The link that the form describes, or the key of its validation error. Any field may hold a whole link. */
export function linkInForm({ opened, ...fields }: Form): PairLink | TextKey {
  const [server, given, code] = [plain(fields.server), plain(fields.link), plain(fields.code)];
  const inServer = parsePairLink(server);
  const parsed = given ? parsePairLink(given) : (parsePairLink(code) ?? inServer);
  if (given && !parsed) return 'pairing.notALink';
  const address = inServer ? '' : server;
  const typed = { server: address, code: code };
  // An opened link's lookup belongs to the whole link: a stranger's must not stay once the user has corrected the rest.
  const isOpened = opened?.server === typed.server && opened.code === typed.code;
  const asked = parsed ? { ...parsed, server: parsed.server || address } : isOpened ? opened : typed;
  if (!asked.code) return 'pairing.needCode';
  return asked.server ? asked : 'pairing.needServer';
}
