/*
 * Draws three parts of the new-chat screen: the pill that sums up place and agent, the tools for
 * the message, and the tags to file it under. None of them keeps state. They read the setup, the
 * drafts or their props, and hand each change back through a callback, so the next render shows
 * the outcome.
 */
import { ChevronDown, FolderOpen, X } from 'lucide-react';
import { ModelChip } from '~/composer/tools/ModelChip';
import { PlanChip, ToolChip } from '~/composer/tools/ToolChip';
import { newChatAgentLabel } from '~/core/sessions/newChat';
import { useTranslate } from '~/i18n/runtime';
import { loginKey } from './form/form';
import type { NewChatSetup } from './form/useNewChatForm';
import type { NewChatDrafts } from './useNewChatDrafts';

/** Sums up where and with which agent the chat will start, and opens the sheet that changes it. */
export function WhereChip({ setup, onOpen }: { setup: NewChatSetup; onOpen: () => void }) {
  const t = useTranslate();
  const { where, agent, profile, form } = setup;
  const who = newChatAgentLabel(agent) + (profile && ` (${profile})`);
  // Empty parts drop out. With place "ledger", agent label "Claude", profile "work" and no persona
  // or role, it reads "ledger · Claude (work)"; without a profile the brackets go, too.
  const summary = [where || t('newChat.defaultPlace'), who, form.persona, form.role].filter(Boolean).join(' · ');
  const label = t('newChat.whereAndAgent');
  return (
    <button
      type="button"
      className="pill where-chip"
      title={label}
      aria-label={t('common.labelled', { label, value: summary })}
      aria-haspopup="dialog"
      onClick={onOpen}
    >
      <FolderOpen size="1.1em" aria-hidden />
      <span>{summary}</span>
      <ChevronDown size="1em" aria-hidden />
    </button>
  );
}

/** The chips under the text box: the model, plan mode, and Save draft. */
export function NewChatTools({ setup, drafts }: { setup: NewChatSetup; drafts: NewChatDrafts }) {
  const t = useTranslate();
  // A picked model is stored under the login key of this agent and profile, so it stays tied to
  // the pair it was picked for. Until `agentChoices` is there, the chip gets no models, and one
  // without a label shows its id.
  const { agent, profile, agentChoices, change } = setup;
  return (
    <>
      {setup.offersModel && (
        <ModelChip
          models={agentChoices?.models.map((model) => ({ ...model, label: model.label || model.id }))}
          value={setup.model}
          none={t('newChat.defaultModel')}
          noneNote={agentChoices?.default}
          onPick={(id) => change({ model: { key: loginKey(agent, profile), id } })}
        />
      )}
      {setup.offersPlan && <PlanChip on={setup.plan} onToggle={(plan) => change({ plan })} />}
      <ToolChip data-testid="save-draft" title={t('savedDrafts.saveHint')} waits={drafts.saving} onClick={drafts.save}>
        {t(drafts.saving ? 'savedDrafts.saving' : 'savedDrafts.save')}
      </ToolChip>
    </>
  );
}

/** The tags that the new thread will get. */
export function FiledTags({ tags, onChange }: { tags: string[]; onChange: (tags: string[]) => void }) {
  const t = useTranslate();
  // The tag itself is the key of its button and what the filter goes by, so the list must hold no
  // tag twice.
  if (!tags.length) return null;
  return (
    <div className="new-filed" data-testid="new-filed">
      <span className="hint">{t('newChat.filedIn')}</span>
      {tags.map((tag) => (
        <button
          key={tag}
          type="button"
          className="pill"
          aria-label={t('thread.tagRemove', { tag })}
          onClick={() => onChange(tags.filter((other) => other !== tag))}
        >
          #{tag} <X size="1em" aria-hidden />
        </button>
      ))}
    </div>
  );
}
