import { createCipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { Refusal } from './Refusal';
import { get, type Loose, post, type Route } from './route';

interface Waiting {
  id: string;
  secret: string;
  code: string;
  /** The public key to which the answer is sealed. */
  pub: string;
  box?: string;
}

const base64 = (bytes: Buffer) => bytes.toString('base64');

/** Seals an answer as a phone does, so that only the device that asked can read it. */
function seal(pub: string, answer: Loose): string {
  const recipient = Buffer.from(pub, 'base64');
  const keys = createECDH('prime256v1');
  const sender = keys.generateKeys();
  const salt = Buffer.concat([sender, recipient]);
  const key = Buffer.from(hkdfSync('sha256', keys.computeSecret(recipient), salt, 'mivora-pair-box-v1', 32));
  const iv = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  const text = Buffer.concat([cipher.update(JSON.stringify(answer)), cipher.final(), cipher.getAuthTag()]);
  return btoa(JSON.stringify({ epk: base64(sender), iv: base64(iv), ct: base64(text) }));
}

/** The requests of new devices, as the public relay keeps them. */
export class Relay {
  private readonly requests: Waiting[] = [];

  ask({ pub }: Loose): Loose {
    const at = this.requests.length + 1;
    const request = { id: `relayed-${at}`, secret: `secret-${at}`, code: `B4XN7${at}`, pub: String(pub) };
    this.requests.push(request);
    return { id: request.id, secret: request.secret, code: request.code, expires_in: 600 };
  }

  find(wanted: Partial<Waiting>): Waiting {
    const isWanted = (request: Waiting) =>
      Object.entries(wanted).every(([key, value]) => request[key as 'id'] === value);
    const found = this.requests.find(isWanted);
    if (!found) throw new Refusal(404, 'no such request');
    return found;
  }

  /** What a phone does that was shown the code. */
  answer(code: string, answer: Loose): void {
    const request = this.find({ code });
    request.box = seal(request.pub, answer);
  }
}

/** What makes a stand-in a relay too. */
export const relayRoutes: Route[] = [
  post('/api/pair/start', ({ relay }, { body }) => relay.ask(body), true),
  get(
    '/api/pair/([^/]+)',
    ({ relay }, { parts, query }) => {
      const { box } = relay.find({ id: parts[0], secret: query.get('secret') ?? '' });
      if (!box) throw new Refusal(202, 'waiting');
      return { box };
    },
    true,
  ),
];
