/*
 * Acts as a mailbox between a new device and a phone. The device leaves its public key and polls
 * with its id and secret. The phone finds the request by its code, seals an answer to that key and
 * puts it back under the id. The routes store the sealed box without opening it, while `answer`
 * plays the phone's part inside the server.
 */
import { createCipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { HttpError, type Json } from '../../http/answers';
import { get, post, put } from '../../http/route';
import { defineSubject } from '../../subject';

interface RelayRequest {
  id: string;
  secret: string;
  code: string;
  /** The public key to which the answer is sealed. */
  pub: string;
  name: string;
  box?: string;
}

const base64 = (bytes: Buffer) => bytes.toString('base64');

/** Seals an answer as a phone does, so that only the device that asked can read it. */
function seal(pub: string, answer: Json): string {
  const recipient = Buffer.from(pub, 'base64');
  const keys = createECDH('prime256v1');
  const sender = keys.generateKeys();
  // Both public keys go into the salt, the sender's first. The reader has to join them in the same
  // order, or it derives a different key.
  const salt = Buffer.concat([sender, recipient]);
  const key = Buffer.from(hkdfSync('sha256', keys.computeSecret(recipient), salt, 'mivora-pair-box-v1', 32));
  const iv = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  // The tag exists only after `final`, so the order in this array matters. It forms the last 16
  // bytes of `ct`.
  const text = Buffer.concat([cipher.update(JSON.stringify(answer)), cipher.final(), cipher.getAuthTag()]);
  return btoa(JSON.stringify({ epk: base64(sender), iv: base64(iv), ct: base64(text) }));
}

/** The requests of new devices, as the public relay keeps them. */
class Relay {
  private readonly requests: RelayRequest[] = [];

  addRequest({ pub, name = '' }: Json): Json {
    const at = this.requests.length + 1;
    const request = {
      id: `relayed-${at}`,
      secret: `secret-${at}`,
      code: `B4XN7${at}`,
      pub: String(pub),
      name: String(name),
    };
    this.requests.push(request);
    return { id: request.id, secret: request.secret, code: request.code, expires_in: 600 };
  }

  /**
   * Each given field has to match: a poll with the right id but a wrong secret gets 404, while the
   * phone needs just the code.
   */
  find(wanted: Partial<RelayRequest>): RelayRequest {
    const isWanted = (request: RelayRequest) =>
      Object.entries(wanted).every(([key, value]) => request[key as 'id'] === value);
    const found = this.requests.find(isWanted);
    if (!found) throw new HttpError(404, 'no such request');
    return found;
  }

  /** Answers a request, as the phone that was shown its code would. */
  answer(code: string, answer: Json): void {
    const request = this.find({ code });
    request.box = seal(request.pub, answer);
  }
}

/** Lets a stand-in act as the public pairing relay. */
export const relay = defineSubject({
  state: () => new Relay(),
  routes: (state) => [
    post('/api/pair/start', ({ body }) => state.addRequest(body), { public: true }),
    get(
      '/api/pair/find',
      ({ query }) => {
        const { id, pub, name } = state.find({ code: query.get('code') ?? '' });
        // The secret is left out, because with it the holder of the code could collect the answer
        // too.
        return { id, pub, name };
      },
      { public: true },
    ),
    put(
      '/api/pair/:id',
      ({ params, body }) => {
        const request = state.find({ id: params.id });
        // The first answer stands; a later one must not replace what the device may already have
        // read.
        if (request.box) throw new HttpError(409, 'answered already');
        request.box = String(body.box);
      },
      { public: true },
    ),
    get(
      '/api/pair/:id',
      ({ params, query }) => {
        const { box } = state.find({ id: params.id, secret: query.get('secret') ?? '' });
        // Thrown although nothing failed: this is how the poll gets status 202 until a box
        // arrives.
        if (!box) throw new HttpError(202, 'waiting');
        return { box };
      },
      { public: true },
    ),
  ],
});
