import { sendSpeechCommand } from '~/core/api/speech/speech';
import { speechServer } from '~/core/net/routing/pinnedServers';
import { currentServerBase } from '~/core/pairing/serverBase';

/** Steers what is read aloud now, on the server that reads it. */
export function steerSpeech(action: 'stop' | 'jump-end'): void {
  sendSpeechCommand(action, undefined, {}, speechServer() ?? currentServerBase()).catch(() => {});
}
