import { fetchSpeechClip } from '~/core/api/speech/speech';
import { byServer } from '~/core/net/routing/byServer';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { noteLine } from '~/core/speech/readAloud';
import { createStore, storeHolds } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { AudioModeSpeaker, LineClips, synthesis } from '~/speech/audioMode/AudioModeSpeaker';

/** A line may never begin or end: a web view has no voice, or the phone pauses the sound. Even a slow voice is done by then. */
const longestMs = (text: string) => 10_000 + text.length * 250;

const speakers = byServer<AudioModeSpeaker | null>(createStore({}), null);

function speakerOf(server: string): AudioModeSpeaker {
  const known = speakers.get(server);
  if (known) return known;
  const fetchClip = (text: string, signal: AbortSignal) => fetchSpeechClip(text, '', server, signal);
  const clips = new LineClips(fetchClip, systemClock, () => serverStatus(server) === 'offline');
  const speaker = new AudioModeSpeaker(clips);
  speakers.set(server, speaker);
  return speaker;
}

/**
 * Call it in a press, for a line that may have to be said later: the player is made in that press, and where the browser has no
 * voice for the line, its sound is fetched while there is a network.
 */
export function prepareLine(text: string, server: string): void {
  const speaker = speakerOf(server);
  if (!synthesis()) speaker.prefetch(text);
}

/**
 * Says a line of the app itself, for somebody who doesn't look. With `session`, it is about that thread, which then is the one
 * that they answer. Resolves once it is over, or cut off by the next one or by `signal`.
 */
export async function sayLine(
  text: string,
  server: string,
  { session, signal }: { session?: string; signal?: AbortSignal } = {},
): Promise<void> {
  const speaker = speakerOf(server);
  speaker.say(text);
  const end = noteLine(text, session);
  const stop = () => speaker.halt();
  signal?.addEventListener('abort', stop);
  const cancel = systemClock.after(longestMs(text), stop);
  await storeHolds(speaker.state, (state) => state === 'idle');
  // It may say another line by now.
  signal?.removeEventListener('abort', stop);
  cancel();
  end();
}
