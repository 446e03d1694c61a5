/*
 * Draws radio groups and switches over one shared settings object and sends each choice back as a
 * partial change. The exported component reads the settings through useSpeedSettings, decides
 * which controls fit them and the chosen form, and hands every control the same pair of settings
 * and save. The controls keep no copy of a value: they show what the settings say, so a change
 * appears only once the settings themselves change. Only the folding of the break choice is local
 * state.
 */
import { Fragment, type ReactNode, useEffect, useEffectEvent, useId, useState } from 'react';
import type { SpeedReset } from '~/core/api/speech/speechSettings';
import { usePageServer } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { ChevronIcon } from '~/speech/player/kit/icons';
import { speedChoiceLabel } from '~/speech/player/kit/playerTexts';
import { ReadingSwitch } from '~/speech/player/ReadingPopups';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { speedScopeOf, speedScopeSettings, speedScopes, useSpeedSettings } from './useSpeedSettings';
import './SpeedSettings.css';

interface SpeedChoiceProps<Value> {
  label: string;
  /** Stands in the label's place. */
  head?: ReactNode;
  /**
   * With undefined, or a value that is not among the options, no radio button is checked.
   */
  value: Value | undefined;
  /** `name` is for screen readers; `before` is a word that stands before the option, for the eye only. */
  options: { value: Value; text: string; name?: string; title?: string; before?: string }[];
  onChange: (value: Value) => void;
  testId: string;
  /** Before an option's value in its test id; `testId` unless given. */
  optionTestId?: string;
}

/** A label and a few radio buttons drawn as one segmented key. */
function SpeedChoice<Value extends string | number>(props: SpeedChoiceProps<Value>) {
  const { label, head, value, options, onChange, testId, optionTestId = testId } = props;
  // The browser treats radio buttons with the same name as one group, so each SpeedChoice needs
  // its own id; with a shared name, two choices on one page would uncheck each other and the arrow
  // keys would run across both.
  const group = useId();
  return (
    <div className="speed-choice" role="radiogroup" aria-label={label} data-testid={testId}>
      {head ?? <span className="speed-label">{label}</span>}
      <div className="speed-segments" onPointerDownCapture={preventWhileKeyboardUp}>
        {options.map((option) => (
          <Fragment key={option.value}>
            {option.before && <span aria-hidden>{option.before}</span>}
            <label className={option.value === value ? 'on' : undefined} title={option.title}>
              <input
                type="radio"
                name={group}
                aria-label={option.name}
                data-testid={`${optionTestId}-${option.value}`}
                checked={option.value === value}
                onChange={() => onChange(option.value)}
              />
              {option.text}
            </label>
          </Fragment>
        ))}
      </div>
    </div>
  );
}

/**
 * For each scope, first the text that is drawn, then the full name for screen readers. The keys
 * must cover every entry of speedScopes, since ScopeChoice looks up both texts by scope.
 */
const scopeTexts = {
  all: ['speech.speedScopeAll', 'speech.speedScopeAll'],
  thread: ['speech.speedScopeThreadShort', 'speech.speedScopeThread'],
  reply: ['speech.speedScopeReplyShort', 'speech.speedScopeReply'],
} as const;

interface ControlProps {
  settings: SpeedReset;
  /**
   * Takes only the fields that change, such as { start: 1 }. SpeedSettings wraps it so that a call
   * made during a running save does nothing.
   */
  save: (change: Partial<SpeedReset>) => void;
}

/** All that an older server offers. */
function ResetSwitch({ settings, save }: ControlProps) {
  const t = useTranslate();
  return (
    <ReadingSwitch testId="speed-reset" on={settings.reset} onToggle={() => save({ reset: !settings.reset })}>
      {t('speech.speedReset')}
    </ReadingSwitch>
  );
}

/** With `fold`, the label is a key that shows and hides the break choice. */
function ScopeChoice({ settings, save, fold }: ControlProps & { fold?: { open: boolean; toggle: () => void } }) {
  const t = useTranslate();
  const label = t('speech.speedScope');
  // Without fold this is undefined, and SpeedChoice falls back to the plain label. With it, the
  // key replaces the visible label only; the group still gets its name from the label text.
  const head = fold && (
    <button
      type="button"
      className="speed-label"
      data-testid="speed-more"
      title={t('speech.speedMore')}
      aria-expanded={fold.open}
      onPointerDownCapture={preventWhileKeyboardUp}
      onClick={fold.toggle}
    >
      {label} <ChevronIcon down={!fold.open} />
    </button>
  );
  // The scope is not stored as such: speedScopeOf derives it from the settings, and
  // speedScopeSettings turns a picked one back into the fields to save. Only the thread option has
  // a word before it, which is hidden from screen readers because the option's full name is given
  // separately.
  const options = speedScopes.map((scope) => ({
    value: scope,
    name: t(scopeTexts[scope][1]),
    text: t(scopeTexts[scope][0]),
    before: scope === 'thread' ? t('speech.speedScopeThis') : undefined,
  }));
  return (
    <SpeedChoice
      label={label}
      head={head}
      testId="speed-scope"
      value={speedScopeOf(settings)}
      options={options}
      onChange={(scope) => save(speedScopeSettings(scope))}
    />
  );
}

/**
 * An empty list of start speeds still gives one option, 1, so the group is never drawn without a
 * button.
 */
function StartChoice({ settings: { start, starts }, save }: ControlProps) {
  const t = useTranslate();
  return (
    <SpeedChoice
      label={t('speech.speedStart')}
      testId="speed-start"
      value={start}
      options={(starts.length > 0 ? starts : [1]).map((value) => ({ value, text: speedChoiceLabel(t, value) }))}
      onChange={(value) => save({ start: value })}
    />
  );
}

function BreakChoice({ settings: { break_min, breaks }, save }: ControlProps) {
  const t = useTranslate();
  // Zero minutes means that no break resets the speed, so it gets words of its own instead of a
  // number. It is also the single option when the list of breaks is empty.
  const textOf = (n: number) => (n ? t('speech.speedBreakMin', { n }) : t('speech.speedBreakNever'));
  return (
    <SpeedChoice
      label={t('speech.speedBreak')}
      testId="speed-break"
      value={break_min}
      options={(breaks.length > 0 ? breaks : [0]).map((value) => ({ value, text: textOf(value) }))}
      onChange={(value) => save({ break_min: value })}
    />
  );
}

function StepsChoice({ settings: { step, steps }, save }: ControlProps) {
  const t = useTranslate();
  // A step of 0 stands for the ladder, not for a step size.
  const ladder = { value: 0, text: t('speech.speedStepsLadder'), title: t('speech.speedStepsLadderTitle') };
  // Zeros are dropped because the ladder already takes that value, and a second 0 would repeat a
  // React key and a test id. Steps of [0, 0.1, 0.25] give the options 0 (ladder), 0.1 and 0.25.
  const even = steps.filter((size) => size > 0).map((value) => ({ value, text: speedChoiceLabel(t, value) }));
  return (
    <>
      <SpeedChoice
        label={t('speech.speedSteps')}
        testId="speed-steps"
        optionTestId="speed-step"
        value={step}
        options={[ladder, ...even]}
        onChange={(value) => save({ step: value })}
      />
      <p className="hint">{t('speech.speedStepsNote')}</p>
    </>
  );
}

interface SpeedSettingsProps {
  /** The settings page's form: a titled section with every choice and its explanation. */
  legend?: boolean;
  /** The conversation's form: one line. */
  compact?: boolean;
  /** Called once: whether the settings could be read, and so whether anything shows. */
  onShown?: (loaded: boolean) => void;
}

/**
 * What a chosen reading speed applies to, and when it returns to the start speed. The settings page shows its own server's
 * choice, a player that of the server whose speech is followed.
 */
export function SpeedSettings({ legend = false, compact = false, onShown }: SpeedSettingsProps) {
  const t = useTranslate();
  const followed = useSpeech(replyServer);
  const page = usePageServer();
  const { settings, unreadable, save, busy, error } = useSpeedSettings(legend ? page : followed);
  const [open, setOpen] = useState(false);
  const loaded = settings !== undefined;
  // An effect event sees the latest onShown without being a dependency, so a parent that passes a
  // new function on each render does not cause another report.
  const report = useEffectEvent((shown: boolean) => onShown?.(shown));
  // Nothing is reported while the settings are neither loaded nor known to be unreadable, so the
  // parent can tell "not yet" from "no".
  useEffect(() => {
    if (loaded || unreadable) report(loaded);
  }, [loaded, unreadable]);
  // Must stay below all the hooks, since React needs the same hooks on every render. It covers
  // both waiting and unreadable settings.
  if (!settings) return null;

  // Disabled controls would lose the focus, so they only ignore changes while one is saved.
  const control: ControlProps = { settings, save: (change) => busy || save(change) };
  // Settings without a start speed know no scopes; they get the plain reset switch instead of the
  // scope, start and break choices.
  const hasScopes = settings.start !== undefined;
  // The break belongs to the scope "all" alone. Picking another scope removes its row, and in the
  // compact form the fold key as well.
  const hasBreak = hasScopes && speedScopeOf(settings) === 'all';
  // The open flag outlives a change of scope: opened under "all", the break row disappears under
  // "thread" and is open again on return to "all".
  const fold = compact && hasBreak ? { open, toggle: () => setOpen(!open) } : undefined;
  const controls = (
    <fieldset className={classNames('speed-settings', compact && 'compact')} aria-disabled={busy || undefined}>
      {hasScopes ? <ScopeChoice {...control} fold={fold} /> : <ResetSwitch {...control} />}
      {hasScopes && !compact && <StartChoice {...control} />}
      {hasBreak && (!compact || open) && <BreakChoice {...control} />}
      {legend && settings.steps.length > 0 && <StepsChoice {...control} />}
      {error && <Note failed>{error.message || t('common.couldNotSave')}</Note>}
    </fieldset>
  );
  if (!legend) return controls;

  // The start speed may be undefined here, but the text is used only in the note for settings with
  // scopes.
  const speed = speedChoiceLabel(t, settings.start);
  const note = hasScopes ? t('speech.speedScopeNote', { speed }) : t('speech.speedResetNote');
  return (
    <Section testId="speed-reset-setting" title={t('speech.speed')} hint={note}>
      {controls}
    </Section>
  );
}
