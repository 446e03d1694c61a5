import * as v from 'valibot';
import { sendFile } from '~/core/api/raw';
import { refusal } from '~/core/model/apiError';
import { serverSession } from '~/core/model/ids';
import { get, withQuery } from '~/core/net/call';
import { readAnswer } from '~/core/net/request';
import { flag, list, text, texts } from '~/lib/data/fields';

const offer = v.object({
  available: flag,
  /** The external service that receives the picture; empty if none. */
  provider: text,
  presets: list(v.object({ key: v.string(), ...texts('label', 'group') })),
  /** Edits can be described in free text. */
  describe: flag,
});

// A chat that the phone bridges is not named: that would route the request to the phone, which has no image model.
export const fetchPhotoEditPresets = (server: string, session?: string) =>
  get(withQuery('/photo/edit/presets', { session: serverSession(session) }), offer, { server });

/** Edits a picture. A failure's payload has `why`: "refused", "busy", "limit", "too_big" … */
export async function editPhoto(
  picture: Blob,
  how: { preset: string } | { describe: string },
  server: string,
  session?: string,
  signal?: AbortSignal,
): Promise<Blob> {
  const path = withQuery('/photo/edit', { ...how, session: serverSession(session) });
  const response = await sendFile(path, picture, { type: picture.type, server, signal });
  if (response.ok && response.headers.get('Content-Type')?.startsWith('image/')) return response.blob();
  const answer = await readAnswer(response, signal);
  const why = v.parse(text, answer.why) || response.statusText;
  throw refusal({ status: response.status, statusText: why }, answer);
}
