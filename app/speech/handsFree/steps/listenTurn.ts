import { waitOn } from '~/lib/time';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { speechWaitMs } from '~/speech/handsFree/SpeechWatch';
import { giveUpQuietMs, hearWithRetries } from './hearOnce';
import type { Next, Step } from './Step';

const phonePollMs = 1_000;
const mostUnclearRetries = 2;

async function waitForPhoneSpeech(loop: LoopContext, step: Step): Promise<void> {
  const { clock } = loop.deps;
  const deadline = clock.now() + speechWaitMs;
  while (clock.now() < deadline) {
    const { onPhone, playing } = await step.until(loop.speech.look());
    if (!onPhone || !playing) return;
    loop.show({ phase: 'speaking' });
    await step.until(waitOn(clock, phonePollMs));
  }
}

/** After a long silence the loop stays on, but closes the microphone until the next reply. */
export function restAfterSilence(loop: LoopContext): Next {
  loop.notify('quiet');
  loop.deps.listener.playCue('end');
  return { to: 'wait', turn: 'idle' };
}

function resumeWaiting(loop: LoopContext): Next {
  loop.notify('');
  return { to: 'wait', turn: loop.inputs.isRunning ? 'running' : 'done' };
}

/**
 * Listens until the user has said a message. An interlude is a chance to speak while the agent still works: when
 * nothing comes, the loop goes back to waiting.
 */
export async function listenTurn(
  loop: LoopContext,
  step: Step,
  { afterSpeech, interlude }: { afterSpeech?: boolean; interlude?: boolean },
): Promise<Next> {
  if (afterSpeech) await waitForPhoneSpeech(loop, step);
  let chime = true;
  let quietMs = 0;
  let unclear = 0;
  while (true) {
    loop.show({ phase: 'listening' });
    loop.answering = loop.question?.key ?? '';
    const hearing = await hearWithRetries(loop, step, { at: 'handsfree', chime, interlude });
    const { words, command, confidence, error, echo } = hearing;
    if (error) return { to: 'end', notice: '', error };
    chime = echo || words !== '';

    if (echo) {
      loop.notify('echo');
      loop.deps.listener.playCue('end');
    } else if (words) {
      quietMs = 0;
      unclear = 0;
      const steeredSong = loop.deps.runSongCommand(words);
      if (!steeredSong && command === 'stop') return { to: 'end', notice: 'endedStop' };
      loop.notify(!steeredSong && command === 'cancel' ? 'cancelled' : '');
      if (!steeredSong && !command) return { to: 'check', words, confidence, attempt: 0 };
      loop.box.preview('');
    } else if (hearing.speechHeard) {
      quietMs = 0;
      unclear += 1;
      if (unclear > mostUnclearRetries) return interlude ? resumeWaiting(loop) : { to: 'end', notice: 'endedUnclear' };
      loop.notify('unclear');
    } else {
      if (interlude) return resumeWaiting(loop);
      quietMs += hearing.openMs;
      if (quietMs >= giveUpQuietMs) return restAfterSilence(loop);
    }
  }
}
