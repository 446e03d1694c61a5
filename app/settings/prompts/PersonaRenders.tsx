/*
 * Lists the personas and, for the one that is open, asks the server for its text as the chosen
 * agent would receive it. The chosen agent and the open persona are held by the list component, so
 * picking another agent keeps the same persona open and renders it again. The inner component is
 * mounted only for the open row, so no text is requested before a row is opened.
 */
import { useState } from 'react';
import { fetchPersonaPrompt, type PromptPersona } from '~/core/api/settings/prompts';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { Chips } from '~/settings/subpage/Chips';
import { PrivateMark } from '~/settings/subpage/details';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Pill } from '~/shell/ui/Pill';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { firstAgent, promptAgentLabel } from './promptAgents';

function PersonaRender({ at, id, agent }: { at: string; id: string; agent: string }) {
  const t = useTranslate();
  // Both the id and the agent are in the load’s key, so that a change of either asks for a new
  // text.
  const render = useLoad([id, agent], (signal) => fetchPersonaPrompt(id, agent, { signal, at }));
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
export function PersonaRenders({ at, personas, agents }: { at: string; personas: PromptPersona[]; agents: string[] }) {
  const t = useTranslate();
  // Read at the first render only. With no agents this is still `claude`, so personas can be
  // opened although no agent can be picked.
  const [chosen, setChosen] = useState(firstAgent(agents));
  // One id is enough, since opening a persona closes the one before. A click on the open one sets
  // `undefined`.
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
            {id === openId && <PersonaRender at={at} id={id} agent={chosen} />}
          </ListRow>
        ))}
      </List>
    </Section>
  );
}
