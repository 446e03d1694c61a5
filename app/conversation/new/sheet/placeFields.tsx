/*
 * Draws the inputs for the two kinds of new place, a project and a worktree. Both components keep
 * no state of their own: they read the form's raw values and what has been worked out from them in
 * the place, and send each edit back as a partial change. The text fields share one set of input
 * props, which also scrolls a focused field into view. The project form checks the name while it
 * is typed and previews the resulting path.
 */
import { type FocusEvent, useId } from 'react';
import type { NewChatSetup } from '~/conversation/new/form/useNewChatForm';
import { agentsMdChoices, isProjectName, maxProjectNameLength } from '~/core/sessions/newChat';
import { projectLabel } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { showDirectionMarks, withoutEnd } from '~/lib/text';
import { PillChoice } from '~/sessions/PillChoice';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Note } from '~/shell/ui/Note';
import { ChoiceChips } from './ChoiceChips';

/** The time that an on-screen keyboard takes to come up. */
const keyboardMs = 300;

/** For a field whose text must stay exactly as it is typed. */
const verbatim = {
  ...verbatimInput,
  // Scrolling at once would centre the field in a viewport that the keyboard has yet to shrink, so
  // it waits. Being set after the spread, this handler replaces an onFocus that the spread props
  // might bring.
  onFocus: ({ target }: FocusEvent) => void setTimeout(() => target.scrollIntoView({ block: 'center' }), keyboardMs),
};

/**
 * Takes off a slash at the end before adding one, so that a root written either way gives a single
 * separator. '/srv' with the name 'app' gives '/srv/app'; without a name it gives '/srv/', which
 * serves as the prefix before the input.
 */
const inFolder = (folder: string, name = '') => `${withoutEnd(folder, '/')}/${name}`;

/** The folder, name, origin and AGENTS.md of a new project. */
export function ProjectFields({ setup: { form, place, change } }: { setup: NewChatSetup }) {
  const t = useTranslate();
  const id = useId();
  // The name here is the one that is checked and shown in the path hint, whereas the input is
  // bound to form.projectName, so typing is never rewritten under the cursor.
  const { name, root, presentRoots, repo, agentsMd } = place;
  const isValid = isProjectName(name);
  // An empty name is not valid either, but it isn't marked as wrong, so the form doesn't open with
  // an error. The path preview needs a valid name and a root; otherwise the hint explains the
  // naming rule.
  const isInvalid = name !== '' && !isValid;
  // The 'draft' choice is offered only when there is a repository to clone. The labels are
  // translation keys, which are resolved here.
  const agentsMdOptions = agentsMdChoices
    .filter(({ value }) => value !== 'draft' || repo)
    .map(({ value, label }) => ({ value, label: t(label) }));
  return (
    <div className="place-fields" data-testid="new-project">
      {place.lacksRoot && (
        <Note failed testId="no-root">
          {t('newChat.noProjectFolder')}
        </Note>
      )}
      {presentRoots.length > 1 && (
        <div className="field">
          <span>{t('newChat.projectFolder')}</span>
          <ChoiceChips
            label={t('newChat.projectFolder')}
            testId="root-chips"
            chips={presentRoots.map(({ path, label }) => ({ value: path, label: label || path, title: path }))}
            value={root?.path ?? ''}
            onPick={(path) => change({ root: path })}
          />
        </div>
      )}
      <div className="field">
        <span>
          <label htmlFor={id}>{t('newChat.projectName')}</label>
        </span>
        <div className="prefixed">
          {root && <span data-testid="root-prefix">{inFolder(root.label || root.path)}</span>}
          <input
            {...verbatim}
            id={id}
            className="input"
            // biome-ignore lint/a11y/noAutofocus: a new project can't do without its name
            autoFocus
            maxLength={maxProjectNameLength}
            aria-invalid={isInvalid}
            aria-describedby={`${id}-hint`}
            value={form.projectName}
            onChange={(event) => change({ projectName: event.target.value })}
          />
        </div>
        <small id={`${id}-hint`} className={classNames('hint', isInvalid && 'bad')} data-testid="project-hint">
          {root && isValid
            ? t('newChat.projectPath', { path: inFolder(root.path, name) })
            : t('newChat.projectNameHint')}
        </small>
      </div>
      <Field
        {...verbatim}
        label={t('newChat.cloneFrom')}
        inputMode="url"
        placeholder="https://… · git@host:path"
        value={form.repo}
        onChange={(event) => change({ repo: event.target.value })}
      />
      <div className="field" data-testid="agents-md">
        <span>AGENTS.md</span>
        <PillChoice
          label="AGENTS.md"
          value={agentsMd}
          options={agentsMdOptions}
          onChange={(choice) => change({ agentsMd: choice })}
        />
        {agentsMd === 'draft' && (
          <small className="hint" data-testid="agents-md-hint">
            {t('newChat.agentsMdDraftHint')}
          </small>
        )}
      </div>
    </div>
  );
}

/** The project and the branch of a new worktree. */
export function WorktreeFields({ setup: { form, places, change } }: { setup: NewChatSetup }) {
  // The chips show form.source itself, so a source must equal the path of a place to appear
  // chosen. The branch is stored as typed, without a check at this point.
  const t = useTranslate();
  return (
    <div className="place-fields" data-testid="new-worktree">
      <div className="field">
        <span>{t('newChat.worktreeOf')}</span>
        <ChoiceChips
          label={t('newChat.worktreeOf')}
          chips={places.map(({ name, path }) => ({
            value: path,
            label: showDirectionMarks(projectLabel(name, undefined, t)),
            title: path,
          }))}
          value={form.source}
          onPick={(source) => change({ source })}
        />
      </div>
      <Field
        {...verbatim}
        label={t('newChat.branch')}
        autoFocus
        value={form.branch}
        onChange={(event) => change({ branch: event.target.value })}
      />
    </div>
  );
}
