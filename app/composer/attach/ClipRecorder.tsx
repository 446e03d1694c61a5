/*
 * Records a voice clip for the box that `target` names. `ClipRecording` runs the recording and
 * publishes its phase and seconds, from which `ClipRecorder` chooses between the record key and
 * `ClipBar`. Ended clips are in the shared store `endedClips`, and are matched to this box through
 * its pending files. One that could not be stored brings the bar back, to try again or to throw it
 * away.
 */
import { AudioLines, Check, X } from 'lucide-react';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { claimMic } from '~/core/device/oneMic';
import { openMicHold } from '~/core/native/micOpen';
import { openChosenMicrophone } from '~/core/native/speech/audioDevices';
import { usePendingFiles } from '~/core/sessions/drafts/box';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { markParent, useRootClass } from '~/lib/dom/classNames';
import { createStore, useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { focusOn } from '~/shell/focus/focusOn';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';
import type { AttachTarget } from './attachTarget';
import { type ClipDeps, ClipRecording, clipMimeType } from './ClipRecording';
import { endedClips, saveClip, throwAway } from './clipUploads';
import './attach.css';

const browserDeps: ClipDeps = {
  clock: systemClock,
  claimMic,
  openMicrophone: openChosenMicrophone,
  // The type is asked for when a recorder is made. `MediaRecorder` throws if the browser can't
  // record it.
  createRecorder: (stream) => new MediaRecorder(stream, { mimeType: clipMimeType() }),
  holdMic: openMicHold,
  // Some browsers have no `vibrate`, hence the optional call.
  vibrate: () => navigator.vibrate?.(20),
};

interface ClipBarProps {
  seconds: number;
  /** The clip could not be stored. */
  failed: boolean;
  /**
   * Ends and keeps a running clip, or tries again to save one that failed.
   */
  onKeep: () => void;
  onDiscard: () => void;
}

function ClipBar({ seconds, failed, onKeep, onDiscard }: ClipBarProps) {
  const t = useTranslate();
  const bar = useRef<HTMLFieldSetElement>(null);
  const keepKey = useRef<HTMLButtonElement>(null);
  // A layout effect, so the parent has its mark before the bar is first painted.
  useLayoutEffect(() => markParent(bar.current, 'data-records'), []);
  useLayoutEffect(() => {
    const around = bar.current?.parentElement;
    // Back on the record key, another press would open the microphone again.
    return () => {
      // The cleanup of a layout effect runs while the bar is still in the document, so the focus
      // can still be found inside it. That of a plain effect could come too late.
      if (around?.querySelector('.clip-bar :focus')) focusOn(around);
    };
  }, []);
  useEffect(() => {
    bar.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    // The record key is gone, and with it a keyboard user's focus.
    if (document.activeElement === document.body) keepKey.current?.focus();
  }, []);

  return (
    <fieldset
      ref={bar}
      className={failed ? 'clip-bar failed' : 'clip-bar'}
      aria-label={t('composer.clip.recording')}
      data-testid="clip-bar"
      onPointerDownCapture={keepFocus}
    >
      <span className="clip-dot" />
      <span className="clip-time" role="timer">
        {formatClock(seconds)}
      </span>
      <Key
        look="icon"
        className="clip-cancel"
        aria-label={t('composer.clip.cancel')}
        title={t('composer.clip.cancel')}
        data-testid="clip-cancel"
        onClick={onDiscard}
      >
        <X size="1.1em" aria-hidden />
      </Key>
      <Key
        ref={keepKey}
        look="icon"
        className="clip-keep"
        aria-label={t('composer.clip.keep')}
        title={t('composer.clip.keep')}
        data-testid="clip-keep"
        onClick={onKeep}
      >
        <Check size="1.1em" aria-hidden />
      </Key>
    </fieldset>
  );
}

interface ClipRecorderProps extends AttachTarget {
  /** Reports whether a clip is under way. Unmounting the recorder then would lose it. */
  onActive?: (active: boolean) => void;
}

/** A key that records a voice clip as an attachment. While it records it is a bar with the time and two keys. */
export function ClipRecorder({ onActive, ...target }: ClipRecorderProps) {
  const t = useTranslate();
  const [latestTarget] = useState(() => createStore<AttachTarget>(target));
  // Without a dependency list this runs after every render. The recording is created once, yet
  // reads the current key and server through `latestTarget.get`.
  useLayoutEffect(() => latestTarget.set(target));
  const [clip] = useState(() => new ClipRecording(browserDeps, latestTarget.get));
  // Unmounting breaks off a clip that is still being recorded.
  useEffect(() => () => clip.breakOff('composer.clip.left'), [clip]);

  const phase = useStore(clip.phase);
  const seconds = useStore(clip.seconds);
  const clips = useStore(endedClips);
  // It belongs to the words that name it, so another message doesn't offer it.
  const ended = usePendingFiles(target.draftKey)
    .map((file) => clips[file])
    .find(Boolean);
  // While a clip is being saved this stays undefined, so the record key shows with a spinner. The
  // bar returns if the clip is still there once `isSaving` has ended.
  const unsaved = phase === 'idle' && !ended?.isSaving ? ended : undefined;
  const showsBar = phase === 'recording' || unsaved !== undefined;
  useRootClass('clip-recording', showsBar || phase === 'starting');

  // Wider than `showsBar`: it also covers the start and the saving. With phase `idle` and a clip
  // being saved, `showsBar` is false and `active` is true.
  const active = phase !== 'idle' || ended !== undefined;
  // Calls the latest `onActive` without making it a dependency, so a new callback doesn't report
  // false and then true again.
  const reportActive = useEffectEvent((now: boolean) => onActive?.(now));
  useEffect(() => {
    if (!active) return;
    reportActive(true);
    return () => reportActive(false);
  }, [active]);

  // An unsaved clip comes first: its own length is shown, and both keys act on it and not on the
  // recording.
  if (showsBar) {
    return (
      <ClipBar
        seconds={unsaved?.seconds ?? seconds}
        failed={unsaved !== undefined}
        onKeep={() => (unsaved ? void saveClip(unsaved) : clip.keep())}
        onDiscard={() => (unsaved ? throwAway(unsaved) : clip.discard())}
      />
    );
  }
  const label = t('composer.clip.record');
  return (
    <Key
      look="icon"
      className="attach clip"
      busy={active}
      aria-label={label}
      title={label}
      data-testid="clip-record"
      onPointerDownCapture={keepFocus}
      onClick={() => void clip.start()}
    >
      {active ? <span className="spinner" aria-hidden /> : <AudioLines size="1.1em" aria-hidden />}
    </Key>
  );
}
