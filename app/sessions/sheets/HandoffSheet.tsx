/*
 * Lists the agents of `handoffAgents` as menu items and reports the one that is clicked. The sheet
 * keeps no state and starts no handoff itself.
 */
import { agentLabel } from '~/core/model/harnesses';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { handoffAgents } from '~/sessions/menu/threadActions';
import { MenuItem } from '~/shell/overlay/MenuItem';

interface HandoffSheetProps {
  title: string;
  /**
   * Gets the agent's value from the list, not its label. A pick does not call `onClose`, so
   * closing after it is up to the caller.
   */
  onPick: (agent: string) => void;
  onClose: () => void;
}

/** Asks which agent takes over a quick chat. */
export function HandoffSheet({ title, onPick, onClose }: HandoffSheetProps) {
  const t = useTranslate();
  const label = t('thread.actionHandoff');
  return (
    <ChoiceSheet label={label} title={title} onClose={onClose}>
      <p className="hint">{t('thread.handoffNote')}</p>
      <ChoiceMenu label={label}>
        {handoffAgents.map((agent) => (
          <MenuItem key={agent} onClick={() => onPick(agent)}>
            {agentLabel(agent)}
          </MenuItem>
        ))}
      </ChoiceMenu>
    </ChoiceSheet>
  );
}
