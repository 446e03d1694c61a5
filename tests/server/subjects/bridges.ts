import type { Json } from '../http/answers';
import { get } from '../http/route';
import { defineSubject } from '../subject';

/** A reachable bridge with one way to sign in, and its logins' states by id. */
export const sampleBridge = (id: string, name: string, logins: Record<string, string>): Json => ({
  id,
  name,
  network: id,
  reachable: true,
  flows: [{ id: 'qr', name: 'QR code' }],
  logins: Object.entries(logins).map(([login, state]) => ({ id: login, state })),
});

/** What connects the server to the chat networks. */
export const bridges = defineSubject({
  state: () => ({ bridges: [] as Json[] }),
  routes: (state) => [get('/bridges', () => ({ bridges: state.bridges }))],
  samples(state) {
    state.bridges = [
      sampleBridge('signal', 'Signal', { 'signal-ada': 'CONNECTED' }),
      sampleBridge('whatsapp', 'WhatsApp', { 'whatsapp-private': 'CONNECTED', 'whatsapp-work': 'CONNECTED' }),
      sampleBridge('telegram', 'Telegram', { 'telegram-ada': 'LOGGED_OUT' }),
    ];
  },
});
