import * as v from 'valibot';
import { get, post, rawAnswer, toServer } from '~/core/api/call';
import { sendAnswer } from '~/core/api/lostAnswer';
import { list, shownText, text } from '~/lib/data/fields';

const shellSignin = v.object({ id: v.string(), client: shownText, code: text });

/** An assistant that asks to use the shell of a server. Its sign-in page shows the same code. */
export type ShellSignin = v.InferOutput<typeof shellSignin>;

export const fetchShellSignins = async (signal?: AbortSignal, server?: string | null): Promise<ShellSignin[]> => {
  const { signins } = await get('/shell/signins', v.object({ signins: list(shellSignin) }), {
    ...toServer(server),
    signal,
  });
  return signins;
};

export const answerShellSignin = (id: string, approve: boolean, at: string) =>
  sendAnswer(
    () => post('/shell/signin', { id, approve }, rawAnswer, { at }),
    async () => (await fetchShellSignins(undefined, at)).some((signin) => signin.id === id),
  );
