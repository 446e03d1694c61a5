/*
 * Shows the accents in use as chips and the remaining ones as choices behind an add key. Both
 * lists are worked out from `language` at each render, and a press hands the complete new list of
 * codes to `onChange`. The component itself remembers only whether the choices are open, so a chip
 * appears or goes when the parent passes changed settings.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';
import type { LanguageSettings } from '~/core/api/settings/settings';
import { accentName, sameCode } from '~/i18n/languageNames';
import { formatLocale, useTranslate } from '~/i18n/runtime';
import { Section } from '~/shell/ui/rows/Section';
import { accentsInUse } from './voiceGroups';

interface AccentChipsProps {
  language: LanguageSettings;
  onChange: (accents: string[]) => void;
}

/** The accents whose voices are listed, with keys to add and remove them; nothing for a language with one accent. */
export function AccentChips({ language, onChange }: AccentChipsProps) {
  const t = useTranslate();
  const [adding, setAdding] = useState(false);
  const accents = language.locales
    .filter((locale) => locale.language === language.language)
    .map(({ code, name }) => ({ code, name: accentName(code, name) }));
  // This return stays below the hooks, since React needs the same hooks to run at each render.
  if (!language.locale || accents.length < 2) return null;

  const inUse = accentsInUse(language);
  // A code in use that matches none of the accents gets no chip.
  const chips = inUse.flatMap((used) => accents.find(({ code }) => sameCode(code, used)) ?? []);
  // `includes` compares objects, which works because the chips are the very objects held in
  // `accents`. Sorting touches only the new array made by `filter`.
  const options = accents
    .filter((accent) => !chips.includes(accent))
    .sort((one, other) => one.name.localeCompare(other.name, formatLocale()));

  const add = (code: string) => {
    setAdding(false);
    // Building on `inUse` and not on `chips` keeps codes that have no chip.
    onChange([...inUse, code]);
  };

  // A chip is a button only while there are at least two, so the last accent can't be removed
  // here. Once every accent is in use, the add key and the choices both go, even if `adding` is
  // still true.
  return (
    <Section title={t('settings.accent')} testId="voice-accents">
      <div className="voice-chips">
        {chips.map(({ code, name }) =>
          chips.length > 1 ? (
            <button
              key={code}
              type="button"
              className="pill on"
              aria-label={t('settings.accentRemove', { accent: name })}
              onClick={() => onChange(inUse.filter((used) => !sameCode(used, code)))}
            >
              {name} <X />
            </button>
          ) : (
            <span key={code} className="pill on">
              {name}
            </span>
          ),
        )}
        {options.length > 0 && (
          <button
            type="button"
            className="pill"
            aria-expanded={adding}
            data-testid="accent-add"
            onClick={() => setAdding(!adding)}
          >
            <Plus /> {t('settings.accentAdd')}
          </button>
        )}
      </div>
      {adding && options.length > 0 && (
        <fieldset
          className="voice-chips voice-options"
          aria-label={t('settings.accentAdd')}
          data-testid="accent-options"
        >
          {options.map(({ code, name }) => (
            <button key={code} type="button" className="pill" onClick={() => add(code)}>
              {name}
            </button>
          ))}
        </fieldset>
      )}
    </Section>
  );
}
