/*
 * Shows which gestures work in the current mode and what each one does. The mode picks a list of
 * cue and action pairs, and each cue picks its icon. The wording is fixed English, so the
 * paragraph is marked as such whatever the page's language.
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
} from 'lucide-react';
import type { Mode } from './AudioModeController';

/**
 * The keys are also the words on the screen. `satisfies` keeps them as literal types, so a hint
 * with a cue that has no icon fails to compile.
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
  listening: [['Listening…', 'speak your reply'], ['Palm', 'cancel']],
  confirm: [['Double tap', 'send'], ['Left', 'hear it again'], ['Up', 'say it again'], ['Right', 'cancel']],
};

/** What the gestures do now: a legend to look at, and one line of text to a screen reader. */
export function GestureHints({ mode }: { mode: Mode }) {
  return (
    <p className="audio-mode-hint" data-testid="audio-mode-hint" lang="en">
      {audioModeHints[mode].map(([cue, action], index) => {
        const Icon = icons[cue];
        // The cue can serve as the key because no mode lists the same one twice.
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
