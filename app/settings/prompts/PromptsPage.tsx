/*
 * Loads the catalog of prompts and personas from one server and lists them for reading. The page
 * holds which prompt is open, so opening one closes another, while the personas below keep their
 * own state. That section is left out if the server has no personas.
 */
import { useState } from 'react';
import { fetchPrompts } from '~/core/api/settings/prompts';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { SettingsSubPage } from '~/settings/subpage/SettingsSubPage';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { PersonaRenders } from './PersonaRenders';
import { PromptRow } from './PromptRow';
import './prompts.css';

/** Everything that the server adds to what an agent or a model reads. For viewing only. */
export function PromptsPage() {
  const t = useTranslate();
  // The function is passed, not called, so React runs it for the first render and keeps the
  // result. The catalog and the persona texts thus come from the same server for as long as the
  // page is mounted.
  const [at] = useState(currentServerBase);
  const catalog = useLoad('prompts', (signal) => fetchPrompts({ signal, at }));
  const [openKey, setOpenKey] = useState<string>();
  const { data } = catalog;
  return (
    <SettingsSubPage
      title={t('prompts.title')}
      className="prompts-page"
      load={catalog}
      errorText={(message) => `${t('prompts.couldNotLoad')}: ${message}`}
      errorTestId="prompts-error"
    >
      {data && (
        <>
          <p className="hint">{t('prompts.note')}</p>
          <Section>
            <List testId="prompts">
              {data.prompts.map((prompt) => (
                <PromptRow
                  key={prompt.key}
                  prompt={prompt}
                  open={prompt.key === openKey}
                  onToggle={() => setOpenKey(prompt.key === openKey ? undefined : prompt.key)}
                />
              ))}
            </List>
          </Section>
          {data.personas.length > 0 && <PersonaRenders at={at} personas={data.personas} agents={data.persona_agents} />}
        </>
      )}
    </SettingsSubPage>
  );
}
