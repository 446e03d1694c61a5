import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import type { Tidy } from './useTidy';
import './tidyCard.css';

/** The tidied version of a message. One with several lines may be a picture made of characters, and is not wrapped. */
export function TidyCardText({ text }: { text: string }) {
  const t = useTranslate();
  const isArt = text.includes('\n');
  return (
    <p>
      <span className="tidy-card-label">{t('composer.tidy.card', { tidy: '' })}</span>
      <span className={classNames('tidy-card-text', isArt && 'art')} data-testid={isArt ? 'tidy-art' : 'tidy-text'}>
        {text}
      </span>
    </p>
  );
}

interface TidyRegisterChipsProps {
  registers: { key: string; label: string }[];
  /** The key of the register in use; without one it is the first. */
  active?: string;
  busy?: boolean;
  onPick: (key: string) => void;
}

/** The styles in which a tidied message can be rewritten. Shows only when there is a choice. */
export function TidyRegisterChips({ registers, active, busy, onPick }: TidyRegisterChipsProps) {
  const t = useTranslate();
  if (registers.length < 2) return null;
  const pressed = active || registers[0]?.key;
  return (
    <fieldset className="tidy-chips" aria-label={t('composer.tidy.registers')} data-testid="tidy-chips">
      {registers.map(({ key, label }) => (
        <Button
          key={key}
          className={key === pressed ? 'chip pill on' : 'chip pill'}
          data-testid={`tidy-chip-${key}`}
          aria-pressed={key === pressed}
          waits={busy}
          onClick={() => onPick(key)}
        >
          {label}
        </Button>
      ))}
    </fieldset>
  );
}

/** Holds a typed message while it is checked, and then offers its tidied version. */
export function TidyCard({ tidy: { held, registers, actions } }: { tidy: Tidy }) {
  const t = useTranslate();
  if (!held) return null;
  if (held.tidy === undefined) {
    return (
      <div className="tidy-card checking" role="status" aria-busy data-testid="tidy-held">
        <span className="spinner" aria-hidden="true" />
        <p>{t('composer.tidy.checking')}</p>
        <Key data-testid="tidy-held-skip" onClick={actions.skip}>
          {t(held.explicit ? 'composer.tidy.putBack' : 'composer.tidy.sendAsTyped')}
        </Key>
      </div>
    );
  }
  return (
    <div className="tidy-card" role="status" data-testid="tidy-held">
      <TidyCardText text={held.tidy} />
      <TidyRegisterChips registers={registers.intents} active={held.intent} busy={held.busy} onPick={actions.retidy} />
      <div className="tidy-card-keys" onPointerDownCapture={preventWhileKeyboardUp}>
        <Key look="primary" data-testid="tidy-held-send" onClick={actions.sendTidy}>
          {t('composer.tidy.send')}
        </Key>
        <Key data-testid="tidy-held-mine" onClick={actions.sendMine}>
          {t('composer.tidy.sendMine')}
        </Key>
        <Key look="quiet" data-testid="tidy-held-edit" onClick={actions.edit}>
          {t('composer.check.edit')}
        </Key>
      </div>
    </div>
  );
}
