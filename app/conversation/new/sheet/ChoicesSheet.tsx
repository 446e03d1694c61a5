/*
 * Draws the sheet where the user picks the place, agent, login, persona and role of a new chat.
 * The choices live in the setup that is passed in: a pick calls its change function, and the sheet
 * itself keeps only which fold is open and whether private personas are shown. A preset reaches
 * further, as it can also write its prompt into the new chat's draft box. Folds for presets,
 * logins, personas and roles appear only if there is something to pick.
 */
import { ChevronRight, Lock, LockOpen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { offeredAgents, presetChange } from '~/conversation/new/form/form';
import { groupByScope } from '~/conversation/new/form/scopes';
import type { NewChatSetup } from '~/conversation/new/form/useNewChatForm';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { canAnswer, harnessEntry, harnessProfiles, newChatAgentLabel } from '~/core/sessions/newChat';
import { projectLabel } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { MailCount } from '~/sessions/spaces/counts';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { ChoiceChips, ScopedChoiceChips } from './ChoiceChips';
import { ProjectFields, WorktreeFields } from './placeFields';
import './choicesSheet.css';

/** The server's places, and the two ways to make a new one. */
function PlaceMenu({ setup: { places, place, change } }: { setup: NewChatSetup }) {
  const t = useTranslate();
  const { mode, folder, source } = place;
  const label = t('newChat.where');
  // A worktree starts from the source chosen before, else the chosen folder, else the first place.
  // With source '' and folder '/boat' it becomes '/boat'. This takes || and not ??, as an empty
  // string has to fall through too.
  const pickWorktree = () => change({ mode: 'worktree', source: source || folder || (places[0]?.path ?? '') });
  return (
    <>
      <div className="new-places" role="menu" aria-label={label}>
        {[{ name: t('newChat.default'), path: '', mail: 0 }, ...places].map(({ name, path, mail }) => (
          <MenuItem
            key={path}
            chosen={mode === 'none' && path === folder}
            title={path || undefined}
            onClick={() => change({ mode: 'none', folder: path })}
          >
            {projectLabel(name, undefined, t)} {mail ? <MailCount n={mail} /> : null}
          </MenuItem>
        ))}
      </div>
      <div role="menu" aria-label={label}>
        <MenuItem chosen={mode === 'project'} onClick={() => change({ mode: 'project' })}>
          {t('newChat.newProject')}
        </MenuItem>
        <MenuItem chosen={mode === 'worktree'} onClick={pickWorktree}>
          {t('newChat.newWorktree')}
        </MenuItem>
      </div>
    </>
  );
}

interface NewChatFoldProps {
  title: string;
  /** What is chosen now. */
  value: string;
  open: boolean;
  onToggle: () => void;
  children: ReactNode;
}

/** One choice of the sheet: a line with its value, which opens to show the options. */
const NewChatFold = ({ title, value, open, onToggle, children }: NewChatFoldProps) => (
  <section className="new-fold">
    <button type="button" className="new-fold-head" aria-expanded={open} onClick={onToggle}>
      <strong>{title}</strong> <span>{value}</span>
      <ChevronRight size="1.1em" aria-hidden />
    </button>
    {open && <div className="new-fold-body">{children}</div>}
  </section>
);

/**
 * Each name is also the end of a translation key: fold('where') takes its title from
 * newChat.where.
 */
type Fold = 'preset' | 'where' | 'agent' | 'login' | 'persona' | 'role';

interface ChoicesSheetProps {
  setup: NewChatSetup;
  startAtPlace: boolean;
  onClose: () => void;
}

/** "Where and which agent": one fold for each choice that the server offers. */
export function ChoicesSheet({ setup, startAtPlace, onClose }: ChoicesSheetProps) {
  const t = useTranslate();
  // startAtPlace counts on the first render only; after that the user's taps decide.
  const [openFold, setOpenFold] = useState<Fold | null>(startAtPlace ? 'where' : null);
  const [unlocked, setUnlocked] = useState(false);
  const { form, change, harnesses, offers, place, agent, profile } = setup;
  // Offers may be absent. The empty lists then leave out their folds, while place and agent can
  // still be chosen.
  const { presets = [], personas = [], roles = [], scope = {}, private: privatePersonas = [] } = offers ?? {};
  const title = t('newChat.whereAndAgent');
  const none = t('newChat.noPersona');

  // One name is held for the whole sheet, so opening a fold closes the one before it, and a second
  // tap closes the fold itself.
  const fold = (name: Fold) => ({
    title: t(`newChat.${name}`),
    open: openFold === name,
    onToggle: () => setOpenFold(openFold === name ? null : name),
  });
  // An agent or login without an entry isn't marked as out; only one that is known and can't
  // answer is.
  const isOut = (name: string, login = '') => {
    const entry = harnessEntry(harnesses, name, login);
    return entry !== undefined && !canAnswer(entry);
  };
  const pickPreset = (name: string) => {
    const preset = presets.find((one) => one.name === name);
    if (!preset) return;
    // This doesn't alter the form of the current render, so the comparison with form.preset below
    // still sees the preset chosen before.
    change(presetChange(form, agent, preset));
    const box = boxOf(newChatDraftKey);
    // The user's own words stay. The unchanged prompt of another preset isn't theirs.
    const replaceable = ['', ...presets.map(({ prompt }) => prompt.trim())];
    // If a preset's prompt is 'Tidy up', a box with ' Tidy up ' is overwritten, but 'Tidy up the
    // shed' stays. Picking the chosen preset again leaves the box alone, so a prompt that the user
    // has cleared doesn't come back.
    if (name !== form.preset && replaceable.includes(box.content().words.trim())) box.write(preset.prompt);
  };
  // Unlocking opens the persona fold, where the extra names show up. Locking leaves the open fold
  // as it is.
  const toggleLock = () => {
    if (!unlocked) setOpenFold('persona');
    setUnlocked(!unlocked);
  };

  const agents = offeredAgents(harnesses, agent, setup.offersQuick);
  // The default login is the empty string. The fold puts it in front of these, and is left out if
  // there are none.
  const logins = harnessProfiles(harnesses, agent).map((entry) => entry.profile);
  const loginLabel = (login: string) => login || t('newChat.defaultLogin');
  // A chosen private persona stays listed while locked, so that the current choice still has its
  // chip. With 'ann' and 'bo' private and 'ann' chosen, only 'bo' is hidden.
  const shownPersonas = personas.filter((id) => unlocked || id === form.persona || !privatePersonas.includes(id));
  const personaValue = (form.persona || none) + (setup.isPrivate ? ` · ${t('newChat.privateMode')}` : '');
  const LockIcon = unlocked ? LockOpen : Lock;

  // The fields for a new project or worktree stand outside the folds, so they stay in view when
  // the place fold closes. Picking an agent also sets the login back to the default, as a login is
  // stored together with its agent. The button at the end is disabled while the place has a
  // problem, but the onClose given to the sheet isn't held back by that.
  return (
    <Sheet
      label={title}
      className="new-choices"
      headKeys={
        privatePersonas.length > 0 && (
          <Key
            look="icon"
            on={unlocked}
            aria-label={t(unlocked ? 'newChat.hidePrivate' : 'newChat.showPrivate')}
            onClick={toggleLock}
          >
            <LockIcon size="1em" aria-hidden />
          </Key>
        )
      }
      onClose={onClose}
    >
      <div className="new-folds">
        {presets.length > 0 && (
          <NewChatFold {...fold('preset')} value={form.preset || none}>
            <ChoiceChips
              label={t('newChat.preset')}
              testId="preset-chips"
              chips={presets.map(({ name }) => ({ value: name, label: name }))}
              value={form.preset}
              onPick={pickPreset}
            />
          </NewChatFold>
        )}
        <NewChatFold {...fold('where')} value={setup.where || t('newChat.default')}>
          <PlaceMenu setup={setup} />
        </NewChatFold>
        {place.mode === 'project' && <ProjectFields setup={setup} />}
        {place.mode === 'worktree' && <WorktreeFields setup={setup} />}
        <NewChatFold {...fold('agent')} value={newChatAgentLabel(agent)}>
          <ChoiceChips
            label={t('newChat.agent')}
            chips={agents.map((id) => ({ value: id, label: newChatAgentLabel(id), out: isOut(id) }))}
            value={agent}
            onPick={(id) => change({ ownAgent: id, login: { agent: id, profile: '' } })}
          />
        </NewChatFold>
        {logins.length > 0 && (
          <NewChatFold {...fold('login')} value={loginLabel(profile)}>
            <ChoiceChips
              label={t('newChat.login')}
              testId="profile-chips"
              chips={['', ...logins].map((login) => ({
                value: login,
                label: loginLabel(login),
                out: isOut(agent, login),
              }))}
              value={profile}
              onPick={(login) => change({ login: { agent, profile: login } })}
            />
          </NewChatFold>
        )}
        {personas.length > 0 && (
          <NewChatFold {...fold('persona')} value={personaValue}>
            <ScopedChoiceChips
              label={t('newChat.persona')}
              testId="persona-chips"
              groups={groupByScope(shownPersonas, scope, agent, place)}
              value={form.persona}
              onPick={(persona) => change({ persona })}
            />
          </NewChatFold>
        )}
        {roles.length > 0 && (
          <NewChatFold {...fold('role')} value={form.role || none}>
            <ScopedChoiceChips
              label={t('newChat.role')}
              testId="role-chips"
              groups={groupByScope(roles, scope, agent, place)}
              value={form.role}
              onPick={(role) => change({ role })}
            />
          </NewChatFold>
        )}
      </div>
      <KeyRow>
        <Key look="primary" disabled={place.problem !== undefined} onClick={onClose}>
          {t('newChat.done')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
