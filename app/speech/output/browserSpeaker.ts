import { fetchSpeechClip, postSpeechState } from '~/core/api/speech/speech';
import { applyChosenSpeaker, onAudioDeviceChoice } from '~/core/native/speech/audioDevices';
import { errorText } from '~/core/net/apiError';
import { openSpeechFramesStream } from '~/core/net/events';
import { onServerBack } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/pairing/pairings';
import { leftReplyAt } from '~/core/speech/leftReply';
import { translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { systemClock } from '~/lib/time';
import { speech } from '~/speech/store/speech';
import {
  browserReads,
  browserWaits,
  giveVoice,
  hasVoice,
  lastFrameOf,
  onVoiceChange,
  pressedPause,
} from './browserVoice';
import { findReply, pausedReply, pausedReplyOf, readFrom } from './readReply';
import { sayLine } from './sayLine';
import { pageUsed, startInOneTab } from './startInOneTab';
import { VoiceTurns } from './VoiceTurns';
import { WebSpeaker } from './WebSpeaker';

const titleLength = 120;

function showInSystemPlayer(text: string): void {
  if (!navigator.mediaSession) return;
  const title = text.slice(0, titleLength) || 'Reply';
  navigator.mediaSession.metadata = new MediaMetadata({ title, artist: 'Mivora', album: 'Mivora' });
}

/** Says and shows why the voice has stopped, since whoever listens may not look. */
function tellSilence(server: string, failure: unknown, signal: AbortSignal): void {
  const why = failure === undefined ? translate('thread.queuedOffline') : errorText(failure);
  const text = dotted(translate('speech.paused'), why);
  speech.fail(new Error(text));
  void sayLine(text, server, signal);
}

function setMediaKeys(speaker: (() => WebSpeaker | undefined) | null): void {
  navigator.mediaSession?.setActionHandler('pause', speaker && (() => speaker()?.pressPause(true)));
  navigator.mediaSession?.setActionHandler('play', speaker && (() => speaker()?.pressPause(false)));
}

/** Plays the speech of all servers in one tab of this browser, on the chosen speaker. Returns a function that stops it. */
export const startBrowserSpeaker = () => startInOneTab('mivora.speaker', startSpeakers, pageUsed());

/** Plays a server's speech. */
function speakerFor(server: string, onChange: () => void) {
  const audio = new Audio();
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
    leftReplyAt: leftReplyAt.get,
    findReply: (sentence) => findReply(server, sentence),
    readFrom,
    paused: pausedReplyOf(server),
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
  // The tab that spoke before may have ended in the middle of a reply.
  browserReads.set(false);
  browserWaits.set(false);
  const onChange = () => {
    turns.update();
    browserReads.set(speakers.some(({ isPlaying }) => isPlaying));
    pausedReply.set(speakers.map(({ pausedReply }) => pausedReply).find((reply) => reply) ?? null);
    browserWaits.set(speakers.some(({ isWaiting, server }) => isWaiting && hasVoice(server)));
  };
  const started = serversInUse().map(({ base }) => speakerFor(base, onChange));
  const speakers = started.map(({ speaker }) => speaker);
  const turns = new VoiceTurns(speakers, systemClock, { has: hasVoice, give: giveVoice });
  const stopVoice = onVoiceChange(() => turns.update());
  const stopPresses = pressedPause.subscribe(() => {
    turns.current?.pressPause(pressedPause.get().paused);
  });
  const stopReturns = onServerBack(() => {
    for (const speaker of speakers) speaker.reopen();
  });
  setMediaKeys(() => turns.current);
  for (const speaker of speakers) speaker.start();
  return () => {
    stopVoice();
    stopPresses();
    stopReturns();
    for (const { speaker, stopRouting } of started) {
      speaker.stop();
      stopRouting();
    }
    setMediaKeys(null);
  };
}
