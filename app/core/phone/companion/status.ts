import * as v from 'valibot';
import { cachedFor } from '~/lib/async/cached';
import { list, maybe, text, texts } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { askCompanion } from './bridges';

const login = v.object({
  id: v.string(),
  ...texts(
    /** Empty for the companion's main network. */
    'network',
    'network_name',
    'remote_name',
    'email',
    'phone',
    'username',
    'signed_in_with',
    'account_kind',
    'organisation',
  ),
  state: v.fallback(v.object({ state_event: text }), { state_event: '' }),
});
export type CompanionLogin = v.InferOutput<typeof login>;

const companionStatus = v.object({
  ...texts('network', 'network_name'),
  /** The user's own id in the companion's rooms. */
  user_id: text,
  networks: list(v.object({ id: v.string(), name: text, capabilities: maybe(v.record(v.string(), v.unknown())) })),
  logins: list(login),
});

/** The networks that the companion bridges, and who is signed in there. */
export type CompanionStatus = v.InferOutput<typeof companionStatus>;

export const readStatusAnswer = (answer: unknown) => v.parse(companionStatus, answer);

const statusForMs = 60_000;

/** The companion's status, cached for a minute. */
export const keptStatus = cachedFor(statusForMs, async () => readStatusAnswer(await askCompanion('status')));

/** Like `keptStatus`, but the last one on failure, or an empty one before the first. */
export const lastStatus = () => keptStatus.get().catch(() => keptStatus.last() ?? readStatusAnswer({}));

const fixedNames: Record<string, string> = { meta: 'Messenger', instagram: 'Instagram', whatsapp: 'WhatsApp' };

export const networkName = (network: string) => own(fixedNames, network) ?? network;

export const networkOfLogin = (status: CompanionStatus, { network }: CompanionLogin) => network || status.network;

/** The network of a phone chat as lists name it; the main one when the chat names none. */
export function phoneNetworkOf(status: CompanionStatus, given?: string): { id: string; name: string } | null {
  const network = given || status.network;
  if (!network) return null;
  const name =
    status.networks.find(({ id }) => id === network)?.name ||
    status.logins.find((login) => networkOfLogin(status, login) === network && login.network_name)?.network_name ||
    (network === status.network && status.network_name) ||
    networkName(network);
  return { id: `phone.${network}`, name };
}
