/*
 * Puts audio mode on the screen and joins its parts. One call of createParts makes the speaker,
 * the controller and the gesture tracker for as long as the page is mounted. Touches go through
 * the tracker and keys through gestureOfKey, and both end in controller.handle. What comes back is
 * read from two stores, the controller's view and the speaker's state, and the component only
 * shows them. The lists of chats reach the controller as dependencies it can look at, and an
 * effect tells it when more of them is known.
 */
import {
  ArrowDown,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  CircleDot,
  Hand,
  type LucideIcon,
  Mic,
  Pointer,
  X,
} from 'lucide-react';
import { type KeyboardEvent, type PointerEvent, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { Link, type NavigateFunction, useNavigate } from 'react-router';
import { fetchSpeechClip } from '~/core/api/speech/speech';
import { claimMic } from '~/core/device/oneMic';
import { threadPath } from '~/core/net/links/threadLinks';
import { tellLate } from '~/core/notices/newsList';
import { sessionActions } from '~/core/sessions/changes/actions';
import { boxOf } from '~/core/sessions/drafts/box';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { addSend } from '~/core/sessions/sends/sends';
import { sessionsFeed } from '~/core/sessions/sessions';
import { holdStartTime } from '~/core/sessions/threadOrder';
import { readAloudSince } from '~/core/speech/readAloud';
import { deliver } from '~/core/thread/deliver';
import { useTranslate } from '~/i18n/runtime';
import { followByEar } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { phraseListener } from '~/speech/dictation/mic/phraseListener';
import { songVoiceCommand } from '~/speech/song/songCommands';
import { AudioModeController, type Mode } from './AudioModeController';
import { AudioModeSpeaker, LineClips, type SpeakerState } from './AudioModeSpeaker';
import { ensureEarconContext, playEarcon } from './earcons';
import { GestureTracker, gestureOfKey } from './GestureTracker';
import { isUnanswered, liveBriefing, useLists } from './liveBriefing';
import { keepRepliesPaused } from './otherVoice';
import './audioMode.css';

const stateWords: Record<SpeakerState, string> = {
  idle: 'Ready',
  loading: 'Getting the words',
  speaking: 'Speaking',
  paused: 'Paused',
};

/** Shown in place of what the speaker does. */
const modeWords: Partial<Record<Mode, string>> = { listening: 'Listening', writing: 'Getting the words' };

/** The message shows in its thread, also if it fails, or if nobody knows whether it has arrived. */
async function sendMessage(session: string, text: string): Promise<void> {
  // The send is recorded before the words leave the text box, so that at each moment they are in
  // at least one of the two. A failed delivery isn't caught here: the rejection goes to the
  // controller, which has to tell the user.
  const id = addSend(session, { text });
  boxOf(session).remove(text);
  await deliver(session, id);
}

/**
 * Gives an empty text when the reminder was set, and otherwise the message to tell the user.
 */
async function remind(session: string, at: number): Promise<string> {
  const row = knownSession(session);
  // For a session that isn't known, `row` is undefined and is passed on as such, so holdStartTime
  // only runs with a row.
  const { ok, message } = await sessionActions.remind(session, at, row && holdStartTime(row));
  return ok ? '' : message;
}

/**
 * Builds the parts in the order of their dependence: the speaker needs the lists, the controller
 * the speaker, and the tracker the controller. It must run once per page, since a second set would
 * have a speaker and a state of its own.
 */
function createParts(navigate: NavigateFunction) {
  const lists = sessionsFeed();
  const fetchClip = (text: string, signal: AbortSignal, server: string) => fetchSpeechClip(text, '', server, signal);
  const speaker = new AudioModeSpeaker(new LineClips(fetchClip, systemClock, (server) => isUnanswered(lists, server)));
  const controller = new AudioModeController({
    speaker,
    playEarcon,
    listener: phraseListener,
    clock: systemClock,
    claimMic,
    readAloudSince,
    // Built anew at each call, so the controller gets the chats as they are then and not as they
    // were when the page opened.
    look: () => liveBriefing(lists),
    runSongCommand: (...heard) => songVoiceCommand(...heard) !== null,
    sendReply: sendMessage,
    remind,
    // Works as a pair with dropWords below, which must get exactly the same text to find it again.
    keepWords: (session, text) => boxOf(session).put({ text, unsent: [text] }),
    dropWords: (session, text) => boxOf(session).remove(text),
    openThread: (session) => void navigate(threadPath(session)),
    tellLate: (session, text) => tellLate({ text, failed: true, path: threadPath(session) }),
  });
  // Keys call the same controller.handle, so a swipe and its key can't come to mean different
  // things.
  const tracker = new GestureTracker(systemClock, (gesture) => controller.handle(gesture));
  return { lists, speaker, controller, tracker };
}

/** Nothing scrolls here, so a longer line is set smaller. */
function lengthOf(words: string): 'short' | 'medium' | 'long' {
  // Both limits belong to the smaller class: 80 characters are short, 81 and 220 are medium, and
  // 221 are long.
  if (words.length <= 80) return 'short';
  return words.length <= 220 ? 'medium' : 'long';
}

/**
 * For the close link. Without it a press there would bubble up to the surface, which captures the
 * pointer and hands it to the tracker, so the link could lose its click and the tap would count
 * towards a gesture.
 */
const keepFromPage = (event: SyntheticEvent) => event.stopPropagation();

/**
 * `satisfies` checks the values but keeps the exact keys, so a cue in audioModeHints that has no
 * icon here is a type error.
 */
const icons = {
  Right: ArrowRight,
  Left: ArrowLeft,
  Up: ArrowUp,
  Down: ArrowDown,
  'Double tap': Pointer,
  Hold: CircleDot,
  Palm: Hand,
  'Listening…': Mic,
} satisfies Record<string, LucideIcon>;

// biome-ignore format: one line for each mode
const audioModeHints: Record<Mode, [cue: keyof typeof icons, action: string][]> = {
  brief: [['Right', 'next'], ['Left', 'again'], ['Up', 'reply'], ['Down', 'later'], ['Double tap', 'pause'], ['Hold', 'options']],
  suggest: [['Right', 'next option'], ['Left', 'again'], ['Double tap', 'choose'], ['Down', 'back']],
  listening: [['Listening…', 'speak your reply'], ['Double tap', 'done'], ['Palm', 'cancel']],
  writing: [['Palm', 'cancel']],
  confirm: [['Double tap', 'send'], ['Left', 'hear it again'], ['Up', 'say it again'], ['Down', 'later'], ['Right', 'cancel']],
  hushed: [['Double tap', 'hear your reply'], ['Up', 'say it again'], ['Down', 'later'], ['Right', 'cancel']],
};

/** What the gestures do now: a legend to look at, and one line of text to a screen reader. */
function GestureHints({ mode }: { mode: Mode }) {
  return (
    <p className="audio-mode-hint" data-testid="audio-mode-hint" lang="en">
      {audioModeHints[mode].map(([cue, action], index) => {
        const Icon = icons[cue];
        // The cue can serve as the key because no mode lists the same cue twice.
        return (
          <span key={cue} className="audio-mode-gesture">
            {index > 0 && <span className="visually-hidden"> · </span>}
            <Icon aria-hidden />
            <span>
              {cue === 'Listening…' ? cue : `${cue}:`} <b>{action}</b>
            </span>
          </span>
        );
      })}
    </p>
  );
}

/** The chats that wait, read aloud one at a time. The whole screen takes gestures, so it works without looking. */
export function AudioMode() {
  const t = useTranslate();
  const navigate = useNavigate();
  // The initialiser runs on mount and not on later renders. The parts therefore stay the same
  // objects, and the effect that closes them doesn't run again in the middle of a briefing.
  const [{ lists, speaker, controller, tracker }] = useState(() => createParts(navigate));
  const { mode, words, position } = useStore(controller.view);
  const voice = useStore(speaker.state);
  const known = useLists(lists);
  const surface = useRef<HTMLElement>(null);

  useEffect(keepRepliesPaused, []);
  useEffect(followByEar, []);
  // The surface takes the focus so that keys work without a click first. On leaving, the tracker
  // is reset before the controller is closed, so that no half-made gesture reaches a closed
  // controller.
  useEffect(() => {
    surface.current?.focus();
    return () => {
      tracker.reset();
      controller.close();
    };
  }, [tracker, controller]);
  // Runs on mount and again whenever `known` changes, so brief must cope with being called more
  // than once for one page.
  useEffect(() => controller.brief(known), [known, controller]);

  function onPointerDown(event: PointerEvent) {
    // Browsers let a page make sound only after the user has acted on it, so the audio context is
    // readied inside the event itself, here and in onKeyDown.
    ensureEarconContext();
    // With the pointer captured, a swipe that ends outside the element still delivers its moves
    // and its end to the tracker.
    event.currentTarget.setPointerCapture(event.pointerId);
    tracker.down(event);
  }

  function onKeyDown(event: KeyboardEvent) {
    const gesture = gestureOfKey(event.key, event.shiftKey);
    // Enter on the focused close link has to follow the link. On the surface itself it remains a
    // gesture.
    const pressesExit = event.key === 'Enter' && event.target !== event.currentTarget;
    if (!gesture || pressesExit || event.altKey || event.ctrlKey || event.metaKey) return;
    // Comes before the check for repeats, so that a held key is kept from its usual effect in the
    // browser as well.
    event.preventDefault();
    // A held Enter must not choose a reply and send it too.
    if (event.repeat) return;
    // No arrow key leads to the close key, since each is a command.
    const isStopped = voice === 'idle' && ['brief', 'suggest', 'hushed'].includes(mode);
    // Escape leaves the page only when nothing is being said and no reply is under way. Otherwise
    // it goes to the controller as its gesture, so a first press can stop the voice and a second
    // one leave.
    if (event.key === 'Escape' && isStopped) return void navigate('/chats');
    ensureEarconContext();
    controller.handle(gesture);
  }

  // The paragraph with the words has them as its key, so React builds it anew for each line
  // instead of changing its text.
  return (
    <main
      ref={surface}
      className="audio-mode"
      data-testid="audio-mode"
      data-mode={mode}
      data-voice={voice}
      data-own-pinch
      aria-label={t('nav.audioMode')}
      aria-live="polite"
      tabIndex={-1}
      onPointerDown={onPointerDown}
      onPointerMove={(event) => tracker.move(event)}
      onPointerUp={(event) => tracker.up(event)}
      onPointerCancel={(event) => tracker.cancel(event)}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={onKeyDown}
    >
      <div className="audio-mode-top">
        <p className="audio-mode-status" data-testid="audio-mode-status" lang="en">
          <b>{modeWords[mode] ?? stateWords[voice]}</b>
          {position && ` · ${position}`}
        </p>
        <Link
          to="/chats"
          className="audio-mode-exit icon"
          aria-label={t('common.close')}
          onPointerDown={keepFromPage}
          onPointerUp={keepFromPage}
        >
          <X aria-hidden />
        </Link>
      </div>
      <div className="audio-mode-stage">
        <div className="audio-mode-voice" aria-hidden>
          <i />
          <i />
          <i />
          <i />
          <i />
        </div>
        <p key={words} className="audio-mode-words" data-testid="audio-mode-words" data-length={lengthOf(words)}>
          {words}
        </p>
      </div>
      <GestureHints mode={mode} />
    </main>
  );
}
