import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useEffect, useEffectEvent, useId } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { createStore, useStore } from '~/lib/store';
import { Tip } from '~/shell/tips/Tip';
import { dismissTipForever } from '~/shell/tips/tips';
import { useTip } from '~/shell/tips/useTip';
import { PlayerKey } from './kit/PlayerKey';
import { useSeenSince } from './playerSlots';
import type { PlayerStep } from './playerSteps';

const stepTipKey = 'mivora.player.stepTip';
const stepTipShowings = 3;
const stepUsedEvent = 'mivora-step-used';

/** Whoever has used a step key needs no tip about them. */
function markStepUsed(): void {
  dismissTipForever(stepTipKey);
  window.dispatchEvent(new Event(stepUsedEvent));
}

interface StepKeyProps {
  dir: 'back' | 'next';
  step: PlayerStep | undefined;
  /** Shows the title of the thread it goes to, where there is room. */
  named?: boolean;
}

/** The ‹ or › of a player; nothing while there is nowhere to go. */
export function StepKey({ dir, step, named }: StepKeyProps) {
  if (!step) return null;
  const Chevron = dir === 'back' ? ChevronLeft : ChevronRight;
  return (
    <PlayerKey
      className={`muted step-key step-${dir}`}
      label={step.label}
      data-testid={step.testId}
      data-reply={step.reply}
      data-no-seek=""
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        markStepUsed();
        step.run();
      }}
    >
      <Chevron className="player-icon" size="1em" aria-hidden />
      {named && <span className="step-title">{step.title}</span>}
    </PlayerKey>
  );
}

/** Which tip may show; the bar and its sheet each have one. */
const tipOwner = createStore<string | null>(null);

/** The song bar in the same stack has step keys too, which lead elsewhere. */
const firstStepKey = (tip: HTMLElement) => tip.parentElement?.querySelector('.step-key:not(.song-bar *)');

/** Explains the step keys beside it the first few times. It takes a row of its own, so it covers no key. */
export function StepTip({ back, next }: Record<'back' | 'next', PlayerStep | undefined>) {
  const t = useTranslate();
  const id = useId();
  const hasSteps = Boolean(back || next);
  useEffect(() => {
    if (!hasSteps || tipOwner.get()) return;
    tipOwner.set(id);
    return () => tipOwner.set(null);
  }, [hasSteps, id]);

  const owns = useStore(tipOwner, (owner) => owner === id);
  const [shown, hide, never] = useTip(stepTipKey, stepTipShowings, useSeenSince(owns));
  const onUsed = useEffectEvent(hide);
  useEffect(() => {
    const listener = () => onUsed();
    window.addEventListener(stepUsedEvent, listener);
    return () => window.removeEventListener(stepUsedEvent, listener);
  }, []);

  if (!shown) return null;
  return (
    <Tip name="step-tip" aim={firstStepKey} onClose={hide} onNever={never}>
      {back && <p>{t('speech.stepTipBack', { title: back.title ?? back.label })}</p>}
      {next && <p>{t('speech.stepTipNext', { title: next.title ?? next.label })}</p>}
    </Tip>
  );
}
