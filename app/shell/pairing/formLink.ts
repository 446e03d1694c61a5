import { type PairLink, parsePairLink } from '~/core/pairing/pair/links';
import type { TextKey } from '~/i18n/runtime';
import type { PairingState } from './pairingState';

type Form = Pick<PairingState, 'server' | 'link' | 'code' | 'lookup'>;

/** The link that the form describes, or the key of its validation error. Any field may hold a whole link. */
export function linkInForm({ server, link, code, lookup }: Form): PairLink | TextKey {
  const given = link.trim();
  const inServer = parsePairLink(server);
  const parsed = given ? parsePairLink(given) : (parsePairLink(code) ?? inServer);
  if (given && !parsed) return 'pairing.notALink';
  const address = inServer ? '' : server.trim();
  const asked = parsed
    ? { ...parsed, server: parsed.server || address }
    : { server: address, code: code.trim(), lookup };
  if (!asked.code) return 'pairing.needCode';
  return asked.server ? asked : 'pairing.needServer';
}
