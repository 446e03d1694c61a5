/*
 * Shows one prompt as a row that its parent opens and closes. A prompt that could not be read
 * becomes a plain row with the error, which cannot be opened. Otherwise the warnings stand in the
 * row itself, where they are seen while it is closed, and the body with the full text, its parts
 * and the texts told beside it is rendered only when open.
 */
import type { ReactNode } from 'react';
import type { PromptEntry } from '~/core/api/settings/prompts';
import { useTranslate } from '~/i18n/runtime';
import { Fact } from '~/settings/subpage/details';
import { Note } from '~/shell/ui/Note';
import { ListRow } from '~/shell/ui/rows/ListRow';
import { promptAgentLabel } from './promptAgents';

function Overridden({ setting, testId }: { setting: string; testId: string }) {
  const t = useTranslate();
  // An empty setting means that nothing overrides the text, so callers can pass the field without
  // a check of their own.
  if (!setting) return null;
  return (
    <p className="subpage-warning" data-testid={testId}>
      {t('prompts.overridden', { env: setting })}
    </p>
  );
}

/** A part of a prompt, or a text that is told beside it. */
function Passage({ of, part, children }: { of: PromptEntry['also'][number]; part?: string; children?: ReactNode }) {
  // Parts and asides share this layout. Only parts pass `part`; without it React leaves the
  // `data-part` attribute out.
  return (
    <li data-part={part}>
      <p>
        <b>{of.label}</b>
        {of.when && <span className="hint"> · {of.when}</span>}
      </p>
      <pre>{of.text}</pre>
      {children}
    </li>
  );
}

function PromptBody({ prompt }: { prompt: PromptEntry }) {
  const t = useTranslate();
  // The text may be empty here, which shows a hint in place of an empty block. Parts and asides
  // get their headings only if there are some. An aside is keyed by its label and condition
  // together, so two with the same label can stand side by side if their conditions differ.
  const { text, parts, also } = prompt;
  return (
    <div className="subpage-details" data-testid="prompt-body">
      <Fact label={t('prompts.when')}>{prompt.when}</Fact>
      <Fact label={t('prompts.usedBy')}>{prompt.used_by.map(promptAgentLabel).join(', ')}</Fact>
      <Fact label={t('prompts.source')}>{prompt.source}</Fact>
      <h3>{t('prompts.fullText')}</h3>
      {text ? <pre data-testid="prompt-text">{text}</pre> : <p className="hint">{t('prompts.empty')}</p>}
      <Fact label={t('prompts.reads')}>{prompt.parsed.join(' ')}</Fact>
      {parts.length > 0 && (
        <>
          <h3>{t('prompts.parts')}</h3>
          <ul className="prompt-passages" data-testid="prompt-parts">
            {parts.map((part) => (
              <Passage key={part.key} of={part} part={part.key}>
                {part.parsed.length > 0 && (
                  <p className="hint" data-testid="prompt-reads">
                    {t('prompts.readsThis', { what: part.parsed.join(', ') })}
                  </p>
                )}
                <Overridden setting={part.overridden} testId="part-overridden" />
              </Passage>
            ))}
          </ul>
        </>
      )}
      {also.length > 0 && (
        <>
          <h3>{t('prompts.also')}</h3>
          <ul className="prompt-passages" data-testid="prompt-also">
            {also.map((aside) => (
              <Passage key={`${aside.label}:${aside.when}`} of={aside} />
            ))}
          </ul>
        </>
      )}
    </div>
  );
}

/**
 * Both conditions are needed: an entry that has an error and also a text still opens as usual, and
 * an empty text counts as a text.
 */
const isFailedPrompt = ({ error, text }: PromptEntry) => error !== '' && text === undefined;

/** One prompt, which opens to its full text. */
export function PromptRow({ prompt, open, onToggle }: { prompt: PromptEntry; open: boolean; onToggle: () => void }) {
  const t = useTranslate();
  // This goes first, because what follows expects a readable prompt. The row is labelled with the
  // key instead of the title.
  if (isFailedPrompt(prompt)) {
    return (
      <ListRow data-prompt={prompt.key} label={prompt.key}>
        <Note failed testId="prompt-failed">
          {t('prompts.failed', { error: prompt.error })}
        </Note>
      </ListRow>
    );
  }
  return (
    <ListRow
      data-prompt={prompt.key}
      label={prompt.title}
      hint={prompt.what}
      expanded={open}
      keyTestId="prompt-toggle"
      onClick={onToggle}
    >
      <Overridden setting={prompt.overridden} testId="prompt-overridden" />
      {!prompt.enabled && <p className="subpage-warning">{t('prompts.off')}</p>}
      {open && <PromptBody prompt={prompt} />}
    </ListRow>
  );
}
