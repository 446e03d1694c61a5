import * as v from 'valibot';
import { fetchSpeechClip, postSpeechState } from '~/core/api/speech/speech';
import { applyChosenSpeaker, onAudioDeviceChoice } from '~/core/native/speech/audioDevices';
import { openSpeechFramesStream } from '~/core/net/events';
import { knownMove } from '~/core/net/routing/moved';
import { currentServerBase } from '~/core/pairing/serverBase';
import { type Store, storedStore, textCodec } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { browserReads } from './readsHere';
import { pageUsed, startInOneTab } from './startInOneTab';
import { WebSpeaker } from './WebSpeaker';

const number = storedStore('mivora.webSpeechSeq', v.number(), 0);
/** The server that numbered that frame. */
const numberedBy = storedStore('mivora.webSpeechSeqServer', v.string(), '', textCodec);

/** The number of the last speech frame that this browser has applied; 0 for a server that it has not played yet. */
export function lastFrameOf(server: string): Store<number> {
  const before = numberedBy.get();
  if (before && (knownMove(before) ?? before) !== server) number.set(0);
  numberedBy.set(server);
  return number;
}

const titleLength = 120;

function showInSystemPlayer(text: string): void {
  if (!navigator.mediaSession) return;
  const title = text.slice(0, titleLength) || 'Reply';
  navigator.mediaSession.metadata = new MediaMetadata({ title, artist: 'Mivora', album: 'Mivora' });
}

function setMediaKeys(speaker: WebSpeaker | null): void {
  navigator.mediaSession?.setActionHandler('pause', speaker && (() => speaker.pressPause(true)));
  navigator.mediaSession?.setActionHandler('play', speaker && (() => speaker.pressPause(false)));
}

/** Plays the server's speech in one tab of this browser, on the chosen speaker. Returns a function that stops it. */
export const startBrowserSpeaker = () => startInOneTab('mivora.speaker', startSpeaker, pageUsed());

function startSpeaker(): () => void {
  const audio = new Audio();
  const route = () => void applyChosenSpeaker(audio);
  // The tab that spoke before may have ended in the middle of a reply.
  browserReads.set(false);
  const speaker = new WebSpeaker({
    audio,
    clock: systemClock,
    seq: lastFrameOf(currentServerBase()),
    playing: browserReads,
    openFrames: openSpeechFramesStream,
    fetchClip: fetchSpeechClip,
    postState: postSpeechState,
    onClip(text) {
      route();
      showInSystemPlayer(text);
    },
  });
  route();
  const stopRouting = onAudioDeviceChoice('speaker', route);
  setMediaKeys(speaker);
  speaker.start();
  return () => {
    speaker.stop();
    stopRouting();
    setMediaKeys(null);
  };
}
