import * as v from 'valibot';
import { get, post, rawAnswer, toServer } from '~/core/api/call';
import { ApiError } from '~/core/net/apiError';
import { list, shownText, text } from '~/lib/data/fields';
import { sleep } from '~/lib/time';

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

const checks = 5;
const checkMs = 2_000;

/**
 * If the response gets lost, a request that the server's list no longer has counts as answered. It may also have been
 * answered elsewhere, or have expired.
 */
export async function answerShellSignin(id: string, approve: boolean, at: string): Promise<void> {
  try {
    await post('/shell/signin', { id, approve }, rawAnswer, { at });
  } catch (error) {
    if (!(error instanceof ApiError) || error.away === undefined) throw error;
    for (let check = 0; check < checks; check += 1) {
      const open = await fetchShellSignins(undefined, at).catch(() => undefined);
      if (open?.some((signin) => signin.id === id)) break;
      if (open) return;
      await sleep(checkMs);
    }
    throw error;
  }
}
