import { isNotWritten } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { type MessageStage, parseVoiceCommand } from '~/speech/dictation/spokenEditing';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { speechWaitMs } from '~/speech/handsFree/LoopContext';
import { type LoopCommand, spokenCommand } from '~/speech/heard/spokenCommands';
import { afterYes } from '~/speech/heard/spokenReply';
import type { Step } from '~/speech/steps';
import { tellsUnsent } from '~/speech/store/lastHeard';
import { explain, giveUpQuietMs, type Hearing, hearWithRetries } from './hearOnce';
import type { Next } from './next';

const phonePollMs = 1_000;
const mostUnclearRetries = 2;

async function waitForPhoneSpeech(loop: LoopContext, step: Step): Promise<void> {
  const { clock } = loop.deps;
  const deadline = clock.now() + speechWaitMs;
  while (clock.now() < deadline) {
    const { onPhone, playing } = await step.until(loop.lookAtSpeech());
    if (!onPhone || !playing) return;
    loop.show({ phase: 'speaking' });
    await step.until(waitOn(clock, phonePollMs));
  }
}

/** How the loop ends when the listener has failed. */
export const endFor = (error: string): Next =>
  isNotWritten(error) ? { to: 'end', notice: 'notWritten' } : { to: 'end', notice: '', error };

/** After a long silence the loop stays on, but closes the microphone until the next reply. */
export function restAfterSilence(loop: LoopContext): Next {
  loop.notify('quiet');
  loop.sayUnsent();
  loop.deps.listener.playCue('end');
  return { to: 'wait', turn: 'idle' };
}

function resumeWaiting(loop: LoopContext): Next {
  loop.notify('');
  return { to: 'wait', turn: loop.inputs.isRunning ? 'running' : 'done' };
}

/** Null where the listening goes on. */
function obey(loop: LoopContext, command: LoopCommand, doubt: Hearing['doubt']): Next | null {
  switch (command) {
    case 'stop':
    case 'leave':
      return { to: 'end', notice: 'endedStop' };
    case 'cancel':
      // Otherwise a later "send it" would send what was cancelled. But it may have been said to somebody else.
      if (doubt !== 'away' && loop.inputs.draft.hasUnsent()) loop.inputs.draft.layAside();
      loop.notify('cancelled');
      return null;
  }
}

/** Whether the user has said to send what waits in the box. While the agent asks a question, that may be the answer. */
function sendsBox({ box, deps, inputs, question }: LoopContext, { words, doubt }: Hearing): boolean {
  if (question || doubt === 'cut' || doubt === 'maybeEcho') return false;
  const isSend = (stage: MessageStage) => parseVoiceCommand(words, deps.language(), stage).kind === 'send';
  const sendsTyped = isSend('blank');
  // After a reply, "Yes, send it", "Send it again" and "Try again" are for the agent.
  const isPlainSend = spokenCommand(words, 'retry', 'send') === 'send' && afterYes(words) === undefined;
  const isForBox = tellsUnsent(deps.lastHeard(), inputs.session) ? isSend('unsent') : sendsTyped || isPlainSend;
  if (!isForBox) return false;
  // What the box held is back in it then.
  box.preview('');
  return !box.isBlank && (sendsTyped || inputs.draft.hasUnsent());
}

/**
 * Listens until the user has said a message. An interlude is a chance to speak while the agent still works. When
 * nothing comes then, or when the agent has taken up another message meanwhile, the loop goes back to waiting.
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
  loop.box.begin();
  while (true) {
    loop.show({ phase: 'listening' });
    loop.answering = loop.question?.key ?? '';
    const hearing: Hearing = await hearWithRetries(loop, step, {
      at: 'handsfree',
      chime,
      interlude,
    });
    const { heard, words, offered, confidence, doubt, error, speechHeard, openMs } = hearing;
    if (error) return endFor(error);
    chime = heard !== undefined;

    if (heard) {
      quietMs = 0;
      unclear = 0;
      switch (heard.kind) {
        case 'choice':
        case 'text':
          loop.notify('');
          if (heard.kind === 'text' && sendsBox(loop, hearing)) return { to: 'send' };
          if (!doubt) return { to: 'check', words, offered, confidence, attempt: 0 };
          loop.box.restate(words);
          explain(loop, doubt);
          if (doubt !== 'permission') return { to: 'countdown', words, offered, sends: 'whenTold' };
          // They wait in the box. The tap that gives the permission must not end the talk.
          loop.box.begin();
          break;
        case 'command': {
          const next = obey(loop, heard.command, doubt);
          if (next) return next;
          break;
        }
        case 'song':
          loop.notify('');
          break;
        case 'echo':
        case 'permission':
          explain(loop, heard.kind);
      }
    } else if (speechHeard) {
      quietMs = 0;
      unclear += 1;
      const waits = interlude || loop.isReplyComing;
      if (unclear > mostUnclearRetries) return waits ? resumeWaiting(loop) : { to: 'end', notice: 'endedUnclear' };
      loop.notify('unclear');
    } else {
      if (interlude || loop.isReplyComing) return resumeWaiting(loop);
      quietMs += openMs;
      if (quietMs >= giveUpQuietMs) return restAfterSilence(loop);
    }
  }
}
