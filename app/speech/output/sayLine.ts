import { fetchSpeechClip } from '~/core/api/speech/speech';
import { byServer } from '~/core/net/routing/byServer';
import { noteLine } from '~/core/speech/readAloud';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { AudioModeSpeaker, LineClips } from '~/speech/audioMode/AudioModeSpeaker';

/** In a web view without a voice of its own, a line that its server can't speak either never begins. */
const longestMs = 15_000;

const speakers = byServer<AudioModeSpeaker | null>(createStore({}), null);

function speakerOf(server: string): AudioModeSpeaker {
  const known = speakers.get(server);
  if (known) return known;
  const clips = new LineClips((text, signal) => fetchSpeechClip(text, '', server, signal), systemClock);
  const speaker = new AudioModeSpeaker(clips);
  speakers.set(server, speaker);
  return speaker;
}

/** Says a line of the app itself, for somebody who doesn't look. Resolves once it is over. */
export async function sayLine(text: string, server: string): Promise<void> {
  const end = noteLine(text);
  const said = new Promise<void>((resolve) => speakerOf(server).say(text, { onEnd: resolve }));
  await Promise.race([said, new Promise<void>((resolve) => systemClock.after(longestMs, resolve))]);
  end();
}
