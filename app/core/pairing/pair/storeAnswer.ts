import * as v from 'valibot';
import {
  makeCurrent,
  type PairedServer,
  type Pairing,
  readCurrentPairing,
  sameIdentity,
  sameServer,
  serverKey,
  storedPairings,
  withoutToken,
  writeOtherPairings,
} from '~/core/pairing/pairings';
import { rereadSecure } from '~/core/pairing/secureStorage';
import { baseKeyOf, httpsUrl, isSafeBase, normalizeBase } from '~/core/pairing/serverBase';
import { filledText, maybe, text } from '~/lib/data/fields';
import { keepWelcomeNote } from './welcomeNote';

const httpsText = v.pipe(v.string(), v.startsWith('https://'));

/** A server's response to any successful pairing. */
export const pairingAnswer = v.object({
  token: filledText,
  device_id: text,
  name: text,
  device: text,
  server: v.fallback(v.object({ name: text, base: text, lookup: maybe(v.string()) }), { name: '', base: '' }),
  server_id: maybe(filledText),
  enrol: maybe(v.boolean()),
  account: maybe(filledText),
  username: maybe(filledText),
  picture: maybe(httpsText),
  welcome: maybe(v.object({ title: v.string(), text: v.string() })),
});

type PairingAnswer = v.InferOutput<typeof pairingAnswer>;

interface Asked {
  base: string;
  /** The name that this device gave itself. */
  device: string;
  lookup?: string;
  /** Keep the current server current, and store the new one beside it. */
  keepCurrent?: boolean;
}

/** Whether an address belongs to another server with a known id, which a server without an id must not replace. */
const isTaken = (base: string, id?: string) =>
  !id && storedPairings().some((other) => other.server.id && serverKey(other) === baseKeyOf(base));

function pairingFrom(answer: PairingAnswer, { base, device, lookup }: Asked): Pairing {
  const { token, device_id, enrol, account, username, picture, server_id: id } = answer;
  const own = normalizeBase(answer.server.base);
  return {
    token,
    device_id,
    name: answer.name || answer.device || device,
    server: {
      name: answer.server.name,
      // A server behind an https proxy may report a plain http address that can't be used.
      base: isSafeBase(own) && !isTaken(own, id) ? own : normalizeBase(base),
      lookup: httpsUrl(answer.server.lookup) ?? httpsUrl(lookup),
      id,
    },
    pairedAt: Date.now(),
    enrol,
    account,
    username,
    picture,
  };
}

/** Stores a new pairing, replacing older ones for the same server and user. Throws if the storage is full. */
export async function storePairingAnswer(answer: PairingAnswer, asked: Asked): Promise<PairedServer> {
  await rereadSecure();
  const pairing = pairingFrom(answer, asked);
  const current = readCurrentPairing();
  const others = storedPairings().filter((other) => !sameIdentity(other, pairing));
  if (asked.keepCurrent && current && !sameServer(current, pairing)) {
    await writeOtherPairings([pairing, ...others.filter(({ token }) => token !== current.token)]);
  } else {
    await makeCurrent(pairing, others);
  }
  if (answer.welcome) keepWelcomeNote({ base: pairing.server.base, ...answer.welcome });
  return withoutToken(pairing);
}
