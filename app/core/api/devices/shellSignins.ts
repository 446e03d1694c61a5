import * as v from 'valibot';
import { sendAnswer } from '~/core/api/lostAnswer';
import { get, post, rawAnswer } from '~/core/net/call';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { type Id, id, list, shownText, text } from '~/lib/data/fields';
import { createStore } from '~/lib/store';

const shellSignin = v.object({ id, client: shownText, code: text });

/** An assistant that asks to use the shell of a server. Its sign-in page shows the same code. */
export type ShellSignin = v.InferOutput<typeof shellSignin>;

export const fetchShellSignins = async (server: string): Promise<ShellSignin[]> =>
  (await get('/shell/signins', v.object({ signins: list(shellSignin) }), { server })).signins;

/** Two servers may give their requests the same ids. */
export const signinKey = (server: string, id: Id) => `${serverKeyAt(server)}|${id}`;

/** The keys of the requests that were answered on this device. Their server may go on listing them. */
export const answeredSignins = createStore<readonly string[]>([]);

export async function answerShellSignin(id: Id, approve: boolean, server: string): Promise<void> {
  await sendAnswer(
    () => post('/shell/signin', { id, approve }, rawAnswer, { server }),
    async () => (await fetchShellSignins(server)).some((signin) => signin.id === id),
  );
  answeredSignins.set((keys) => [...keys, signinKey(server, id)]);
}
