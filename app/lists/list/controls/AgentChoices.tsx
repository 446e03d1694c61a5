/*
 * Draws the agent part of a filter menu and reports each pick through onChoose, always as a
 * harness and model together. The agents and their models are worked out from the rows on each
 * render, and the current choice is merged in so that it can be shown even when no row has it.
 * Which agents are unfolded is local state and changes no filter.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment, useState } from 'react';
import { agentLabel } from '~/core/sessions/harnesses';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import type { ListView } from '~/lists/model/listView';
import { agentHarnessesIn, harnessesIn, modelsByHarness, withChosen } from '~/lists/model/menuOptions';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { MenuPart } from '~/shell/overlay/menuLines';

/**
 * The component does not change the view itself: onChoose must apply the pick, and the new view
 * then comes back through the props.
 */
interface AgentChoicesProps {
  view: ListView;
  rows: SessionRow[];
  onChoose: (fields: Pick<ListView, 'harness' | 'model'>) => void;
}

/** The filter menu's agents; in the list of chats each can unfold the models it has used. */
export function AgentChoices({ view, rows, onChoose }: AgentChoicesProps) {
  const t = useTranslate();
  // An agent starts unfolded only if one of its models is the current choice, so that the ticked
  // line can be seen. This is read at mount; later changes of the view do not fold or unfold
  // anything.
  const [unfolded, setUnfolded] = useState(view.model && view.harness ? [view.harness] : []);
  const inChats = view.mode === 'chats';
  const agents = withChosen(inChats ? agentHarnessesIn(rows) : harnessesIn(rows), view.harness);
  // Without agents the chats leave out the whole part. Other lists still show it, with the line
  // for all agents alone.
  if (inChats && !agents.length) return null;

  // Outside the chats no rows are counted, so there an agent has a model to unfold only when the
  // view already names one.
  const usedModels = modelsByHarness(inChats ? rows : []);
  function modelsOf(harness: string) {
    const used = usedModels.get(harness) ?? [];
    const chosen = harness === view.harness && view.model;
    // A chosen model that the rows no longer contain is added with a count of 0. If the rows give
    // x used 3 times and the view has y, the lines are x with 3 and y with 0. The copy leaves the
    // list held in usedModels unchanged.
    return chosen && !used.some(({ label }) => label === chosen) ? [...used, { label: chosen, n: 0 }] : used;
  }

  return (
    <MenuPart title="threads.menuAgent">
      <MenuItem chosen={!view.harness} onClick={() => onChoose({ harness: null, model: null })}>
        {t('threads.allAgents')}
      </MenuItem>
      {agents.map((harness) => {
        const models = modelsOf(harness);
        // The agent's own line is ticked only while no model is chosen; otherwise the tick belongs
        // to the model. The model lines test the agent too, so the same model name under two
        // agents is ticked once.
        const isChosen = harness === view.harness;
        const open = unfolded.includes(harness);
        return (
          <Fragment key={harness}>
            <div className="menu-agent">
              <MenuItem chosen={isChosen && !view.model} onClick={() => onChoose({ harness, model: null })}>
                {agentLabel(harness)}
              </MenuItem>
              {models.length > 0 && (
                <button
                  type="button"
                  role="menuitem"
                  className="icon"
                  data-testid={`models-${harness}`}
                  aria-label={t('threads.agentModels', { agent: agentLabel(harness) })}
                  aria-expanded={open}
                  onClick={() => setUnfolded(toggled(unfolded, harness))}
                >
                  <ChevronRight className="caret" size="1em" aria-hidden />
                </button>
              )}
            </div>
            {open &&
              models.map(({ label: model, n }) => (
                <MenuItem
                  key={model}
                  className="menu-model"
                  chosen={isChosen && model === view.model}
                  onClick={() => onChoose({ harness, model })}
                >
                  {t('threads.modelCount', { model, n })}
                </MenuItem>
              ))}
          </Fragment>
        );
      })}
    </MenuPart>
  );
}
