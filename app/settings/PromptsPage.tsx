/*
 * Shows, for viewing only, the prompt texts that a server adds for agents and models, plus each
 * persona as a chosen agent would get it. The page loads a catalog, then hands its entries to
 * prompt rows and its personas to a section of their own. A prompt's full text comes from the
 * catalog entry, while a persona's text is fetched separately when its row opens. The page holds
 * one open prompt key and the persona section one open id, so opening a row closes the other one
 * in the same list.
 */
import { type ReactNode, useState } from 'react';
import { fetchPersonaPrompt, fetchPrompts, type PromptEntry, type PromptPersona } from '~/core/api/settings/prompts';
import { agentLabel } from '~/core/model/harnesses';
import { usePageServer } from '~/core/net/pageServer';
import { useHeldServer } from '~/core/net/routing/byServer';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { Pill } from '~/shell/ui/Pill';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SettingsSubPage } from './page/SettingsSubPage';
import { Chips, Fact, PrivateMark } from './page/subPageParts';
import './prompts.css';

/**
 * These ids go through agentLabel; an id outside the list is shown as it came from the server.
 */
const namedAgents = ['claude', 'pi', 'codex', 'opencode', 'hermes'];

/**
 * Used for the agents that read a prompt, for the persona pills and for the line above a rendered
 * persona, so one agent reads the same in all three places. For example, 'codex' gets its label,
 * while an unlisted 'foo' stays 'foo'.
 */
const promptAgentLabel = (agent: string) => (namedAgents.includes(agent) ? agentLabel(agent) : agent);

/** The agent that personas are rendered for until the user picks another. */
const firstAgent = (agents: string[]) => (agents.includes('claude') ? 'claude' : (agents[0] ?? 'claude'));

/**
 * Names the setting that replaces a prompt or a part. An empty setting means nothing is overridden
 * and renders nothing, so callers pass the field without a check of their own.
 */
function Overridden({ setting, testId }: { setting: string; testId: string }) {
  const t = useTranslate();
  if (!setting) return null;
  return (
    <p className="subpage-warning" data-testid={testId}>
      {t('prompts.overridden', { env: setting })}
    </p>
  );
}

/** A part of a prompt, or a text that is told beside it. */
function Passage({ of, part, children }: { of: PromptEntry['also'][number]; part?: string; children?: ReactNode }) {
  // React leaves out an attribute whose value is undefined, so data-part marks the parts of a
  // prompt and is absent on the texts told beside it.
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

/**
 * Sets out the details of one opened prompt: when it applies, who uses it, its source, its full
 * text and what is read back from it. The parts and the texts beside it get a heading only when
 * their list has entries.
 */
function PromptBody({ prompt }: { prompt: PromptEntry }) {
  const t = useTranslate();
  const { text, parts, also } = prompt;
  // Both an undefined and an empty text fall to the "empty" hint. An entry with an error and no
  // text does not get here, because PromptRow shows it as failed first.
  return (
    <div className="subpage-details" data-testid="prompt-body">
      <Fact label={t('prompts.when')}>{prompt.when}</Fact>
      <Fact label={t('prompts.usedBy')}>{formatItems(prompt.used_by.map(promptAgentLabel))}</Fact>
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
                    {t('prompts.readsThis', { what: formatItems(part.parsed) })}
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
 * Needs both an error and an undefined text. With error 'x' and text '' the result is false, so
 * the entry still gets a normal row that opens to the "empty" hint.
 */
const isFailedPrompt = ({ error, text }: PromptEntry) => error !== '' && text === undefined;

/** One prompt, which opens to its full text. */
function PromptRow({ prompt, open, onToggle }: { prompt: PromptEntry; open: boolean; onToggle: () => void }) {
  const t = useTranslate();
  // A failed entry is labelled by its key instead of its title and gets no onClick, so it shows
  // its error in place and cannot be opened.
  if (isFailedPrompt(prompt)) {
    return (
      <ListRow data-prompt={prompt.key} label={prompt.key}>
        <Note failed testId="prompt-failed">
          {t('prompts.failed', { error: prompt.error })}
        </Note>
      </ListRow>
    );
  }
  // The override and "off" warnings sit outside the open check, so they are visible on a closed
  // row too. The body is mounted only while the row is open.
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

/**
 * Fetches and shows one persona as rendered for one agent. PersonaRenders mounts it for the open
 * row alone, so closed personas cause no request.
 */
function PersonaRender({ server, id, agent }: { server: string; id: string; agent: string }) {
  const t = useTranslate();
  // The id and the agent together identify the load, so picking another agent while a persona is
  // open asks for a new text. The signal is handed on so that the request can be cancelled.
  const render = useLoad([id, agent], (signal) => fetchPersonaPrompt(id, agent, { signal, server }));
  const { data } = render;
  return (
    <div className="subpage-details" data-testid="persona-render">
      <LoadState of={render} loadingText={t('prompts.rendering')} errorTestId="persona-error" />
      {data && (
        <>
          <p className="hint" data-testid="persona-via">
            {t(data.via === 'prepend' ? 'prompts.viaPrepend' : 'prompts.viaSystem', {
              agent: promptAgentLabel(data.agent),
            })}
          </p>
          <pre data-testid="persona-text">{data.text}</pre>
        </>
      )}
    </div>
  );
}

/** Shows a persona as a new chat with the chosen agent would get it. */
function PersonaRenders({ server, personas, agents }: { server: string; personas: PromptPersona[]; agents: string[] }) {
  // The agent choice is held here, above the rows, so it stays the same when the user closes one
  // persona and opens another.
  const t = useTranslate();
  // React reads this initial value on the first render only, so a later agents list does not
  // replace the user's pick. The start value is 'claude' if offered, otherwise the first agent:
  // ['pi', 'codex'] starts at 'pi', and an empty list gives 'claude' with no pills shown.
  const [chosen, setChosen] = useState(firstAgent(agents));
  // Undefined means that no persona is open. Clicking the open row sets it back to undefined.
  const [openId, setOpenId] = useState<string>();
  return (
    <Section title={t('prompts.personas')} testId="prompt-personas">
      <p className="hint">{t('prompts.personasNote')}</p>
      {agents.length > 0 && (
        <Chips label={t('prompts.agent')} testId="persona-agent">
          {agents.map((agent) => (
            <Pill key={agent} on={agent === chosen} onClick={() => setChosen(agent)}>
              {promptAgentLabel(agent)}
            </Pill>
          ))}
        </Chips>
      )}
      <List>
        {personas.map(({ id, kind, private: isPrivate }) => (
          <ListRow
            key={id}
            data-persona={id}
            label={
              <>
                {dotted(id, kind === 'role' && t('prompts.role'))}
                {isPrivate && <PrivateMark label={t('prompts.private')} />}
              </>
            }
            expanded={id === openId}
            onClick={() => setOpenId(id === openId ? undefined : id)}
          >
            {id === openId && <PersonaRender server={server} id={id} agent={chosen} />}
          </ListRow>
        ))}
      </List>
    </Section>
  );
}

/** Everything that the server adds to what an agent or a model reads. For viewing only. */
export function PromptsPage() {
  // Nothing but the title and the load's own states shows until the catalog has data. The persona
  // section is left out when the server lists no personas.
  const t = useTranslate();
  const server = useHeldServer(usePageServer());
  // The load goes whole to SettingsSubPage, which gets the error text from here, while the body
  // below reads its data.
  const catalog = useLoad('prompts', (signal) => fetchPrompts({ signal, server }));
  // Holds a prompt's key, not its index, so the same prompt stays open if a reload changes the
  // order.
  const [openKey, setOpenKey] = useState<string>();
  const { data } = catalog;
  return (
    <SettingsSubPage
      title={t('prompts.title')}
      className="prompts-page"
      load={catalog}
      errorText={(message) => t('common.labelled', { label: t('prompts.couldNotLoad'), value: message })}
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
          {data.personas.length > 0 && (
            <PersonaRenders server={server} personas={data.personas} agents={data.persona_agents} />
          )}
        </>
      )}
    </SettingsSubPage>
  );
}
