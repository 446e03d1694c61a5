import { markIdsUnheard } from '~/core/api/speech/heard';
import { fetchSpeechClip, postSpeechState, sendSpeechCommand } from '~/core/api/speech/speech';
import { errorText } from '~/core/model/apiError';
import { applyChosenSpeaker, onAudioDeviceChoice } from '~/core/native/speech/audioDevices';
import { openSpeechFramesStream } from '~/core/net/events';
import { onServerBack } from '~/core/net/routing/serverStatus';
import { serverNameAt, serversInUse } from '~/core/servers/pairings';
import { translate } from '~/i18n/runtime';
import { newAudio } from '~/lib/dom/newAudio';
import { cut } from '~/lib/text';
import { systemClock } from '~/lib/time';
import { speech } from '~/speech/store/speech';
import { browserVoice, giveVoice, hasVoice, lastFrameOf } from './browserVoice';
import { findReply } from './readReply';
import { sayLine } from './sayLine';
import silence from './silence.flac';
import { pageUsed, startInOneTab } from './startInOneTab';
import { VoiceTurns } from './VoiceTurns';
import { WebSpeaker } from './WebSpeaker';

const titleLength = 120;

function showInSystemPlayer(text: string): void {
  if (!navigator.mediaSession) return;
  const title = cut(text, titleLength) || 'Reply';
  navigator.mediaSession.metadata = new MediaMetadata({ title, artist: 'Mivora', album: 'Mivora' });
}

/** Says and shows why the voice has stopped, since whoever listens may not look. */
function tellSilence(server: string, failure: unknown, signal: AbortSignal): void {
  const error = failure ?? new Error(translate('settings.slowToAnswer', { server: serverNameAt(server) }));
  speech.fail(error);
  void sayLine(errorText(error), server, { signal });
}

/**
 * Keeps the keys of headphones and of the system with the voice while it has a turn. Browsers give them only to sounds of
 * more than 5 s, and most sentences are shorter, so a silence plays beside them.
 */
function holdMediaKeys(audio: HTMLAudioElement, speaker?: WebSpeaker): void {
  // Between two sentences it may be silent for a moment.
  const state = !speaker ? 'none' : speaker.state === 'paused' ? 'paused' : 'playing';
  const { mediaSession } = navigator;
  if (mediaSession) {
    mediaSession.playbackState = state;
    mediaSession.setActionHandler('pause', speaker ? () => speaker.pressPause(true) : null);
    mediaSession.setActionHandler('play', speaker ? () => speaker.pressPause(false) : null);
    if (!speaker) mediaSession.metadata = null;
  }
  if (state === 'playing') {
    audio.src ||= silence;
    // Until the user has pressed something, the browser refuses the sentence, too.
    audio.play().catch(() => {});
    return;
  }
  audio.pause();
  // Even a paused sound would keep the keys from other apps.
  if (!speaker && audio.src) {
    audio.removeAttribute('src');
    audio.load();
  }
}

/** Plays the speech of all servers in one tab of this browser, on the chosen speaker. Returns a function that stops it. */
export const startBrowserSpeaker = () => startInOneTab('mivora.speaker', startSpeakers, pageUsed());

/** Plays a server's speech. */
function speakerFor(server: string, onChange: () => void) {
  const audio = newAudio();
  /** Ends what is said of a silence. */
  let line = new AbortController();
  const route = () => void applyChosenSpeaker(audio);
  route();
  const speaker = new WebSpeaker({
    server,
    audio,
    clock: systemClock,
    seq: lastFrameOf(server),
    openFrames: (after, handlers, signal) => openSpeechFramesStream(server, after, handlers, signal),
    fetchClip: (text, voice) => fetchSpeechClip(text, voice, server),
    postState: (state) => postSpeechState(state, server),
    onClip(text) {
      line.abort();
      route();
      showInSystemPlayer(text);
    },
    findReply,
    goToSentence: ({ session }, at) => void sendSpeechCommand('goto-sentence', at, { session }, server).catch(() => {}),
    markUnheard: ({ id }) => void (id && markIdsUnheard([id], server).catch(() => {})),
    onSilence(failure) {
      line = new AbortController();
      tellSilence(server, failure, line.signal);
    },
    onChange,
  });
  const stopRouting = onAudioDeviceChoice('speaker', route);
  return { speaker, stopRouting };
}

function startSpeakers(): () => void {
  const quiet = Object.assign(newAudio(), { loop: true });
  const onChange = () => {
    turns.update();
    holdMediaKeys(quiet, turns.current);
    const { state, waitsSince } = speakers.find(({ server }) => hasVoice(server)) ?? { state: 'silent', waitsSince: 0 };
    const isSame = (voice: { state: string; waitsSince: number }) =>
      voice.state === state && !voice.waitsSince === !waitsSince;
    browserVoice.set((voice) => (isSame(voice) ? voice : { ...voice, state, waitsSince }));
  };
  const started = serversInUse().map(({ base }) => speakerFor(base, onChange));
  const speakers = started.map(({ speaker }) => speaker);
  const turns = new VoiceTurns(speakers, systemClock, { has: hasVoice, give: giveVoice, onEnd: onChange });
  let { pressed } = browserVoice.get();
  const stopVoice = browserVoice.subscribe(() => {
    turns.update();
    const last = browserVoice.get().pressed;
    if (last.at !== pressed.at) turns.current?.pressPause(last.paused);
    pressed = last;
  });
  const stopReturns = onServerBack(() => {
    for (const speaker of speakers) speaker.reopen();
  });
  // The tab that spoke before may have ended in the middle of a reply.
  onChange();
  for (const speaker of speakers) speaker.start();
  return () => {
    stopVoice();
    stopReturns();
    for (const { speaker, stopRouting } of started) {
      speaker.stop();
      stopRouting();
    }
    turns.end();
  };
}
