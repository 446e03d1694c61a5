/*
 * Lists a server's project folders, with keys to remove one, make it the default or make it again,
 * and a form to add another. Each change takes the same path: the shared action sends it, the
 * server answers with the new list, `onChanged` puts that into the page's load, and a note says
 * what was done. Adding can take two rounds: if folders would have to be made first, the first try
 * fails, the form asks, and a second try allows it.
 */
import { useState } from 'react';
import {
  addProjectRoot,
  type ChangedRoots,
  fetchProjectRoots,
  foldersToMake,
  recreateProjectRoot,
  removeProjectRoot,
  setDefaultProjectRoot,
  useWithRootChanges,
} from '~/core/api/organiser/projects';
import type { ProjectRoot } from '~/core/api/settings/presets';
import { statusOf } from '~/core/model/apiError';
import type { ServerOptions } from '~/core/net/call';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { revealOpened } from '~/lib/dom/layout';
import { showDirectionMarks } from '~/lib/text';
import { usePageContext } from '~/shell/ask/pageInView';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SettingsSubPage } from './page/SettingsSubPage';
import { ignoreComposingEnter } from './page/subPageParts';
import { sendFormDraft, useFormDraft } from './page/useFormDraft';
import { addedText, folderProblem, foldersSummary, recreatedText } from './projectFolderRules';

/** The name under which the typed path is kept until it is added. */
const addForm = 'projectFolder';

interface FoldersProps {
  /** The server that has them. */
  server: string;
  /**
   * The whole list, for a row too, which needs its length to tell whether it is the last one.
   */
  folders: ProjectRoot[];
  action: Action;
  onChanged: (folders: ProjectRoot[]) => void;
}

function FolderRow({ folder, server, folders, action, onChanged }: FoldersProps & { folder: ProjectRoot }) {
  const t = useTranslate();
  const { path } = folder;
  // An empty label falls back to the path as well, hence `||`.
  const label = folder.label || showDirectionMarks(path);
  const problem = folderProblem(folder, folders.length);
  // The last folder has to stay, so its remove key is disabled and gives the reason.
  const isLast = folders.length === 1;

  // Makes a key that sends one change for this folder; its uses differ in the request and in the
  // note. `unless` disables the key and is also its tooltip, while false or nothing leaves it
  // usable.
  const renderKey = (
    text: string,
    send: (path: string, options: ServerOptions) => Promise<ChangedRoots>,
    said: (answer: ChangedRoots) => string,
    /** Why it can't be pressed. */
    unless?: string | false,
  ) => {
    // The path is part of the name because the rows share one action: with the text alone, the
    // same key in every row would look busy. The others only wait.
    const name = `${text} ${path}`;
    // A failed request throws before the list and the note are touched.
    const change = async () => {
      const answer = await send(path, { server });
      onChanged(answer.roots);
      action.setNote(said(answer));
    };
    return (
      <Key
        busy={action.running === name}
        waits={action.busy}
        disabled={Boolean(unless)}
        title={unless || undefined}
        onClick={() => action.run(name, change, label)}
      >
        {text}
      </Key>
    );
  };

  // A problem with `isFirst` set has its hint spelled out in the row, and the remove key is left
  // out. Any other problem keeps its hint in the badge's tooltip. Either kind blocks making the
  // folder the default, with the hint as the reason.
  return (
    <ListRow
      data-folder={path}
      label={
        <>
          {label} {folder.default && <span className="badge live">{t('projectRoots.default')}</span>}{' '}
          {problem && (
            <span className="badge" title={t(problem.hint)}>
              {t(problem.badge)}
            </span>
          )}
        </>
      }
      hint={showDirectionMarks(path)}
      // Not beside the other keys: one of them may go after a press, and a second tap would hit this one.
      end={
        !problem?.isFirst && (
          <GrantKeys of={path}>
            {renderKey(
              t('projectRoots.remove'),
              removeProjectRoot,
              () => t('projectRoots.removed', { label }),
              isLast && t('projectRoots.lastOne'),
            )}
          </GrantKeys>
        )
      }
    >
      {problem?.isFirst && <p className="hint">{t(problem.hint)}</p>}
      {(problem?.make || !folder.default) && (
        <div className="subpage-keys">
          {problem?.make &&
            renderKey(t(problem.make), recreateProjectRoot, (answer) => recreatedText(t, label, answer))}
          {!folder.default &&
            renderKey(
              t('projectRoots.makeDefault'),
              setDefaultProjectRoot,
              () => t('projectRoots.madeDefault', { label }),
              problem && t(problem.hint),
            )}
        </div>
      )}
    </ListRow>
  );
}

function AddFolder({ server, folders, action, onChanged }: FoldersProps) {
  const t = useTranslate();
  const { fields, change } = useFormDraft(server, addForm, { path: '' });
  // Trimmed once, so that the add key, the request and the comparison with `asked` go by the same
  // path.
  const path = fields.path.trim();
  /** The folders that the server would make for a path, which the user has yet to allow. */
  const [asked, setAsked] = useState<{ path: string; folders: string[] }>();
  // The question holds only for the path it was asked about. Change `/a/b` to `/a/c` and it
  // disappears, type `/a/b` again and it is back, so the key that allows folders never stands
  // beside another path.
  const toMake = asked?.path === path ? asked.folders.map(showDirectionMarks).join(', ') : '';

  // `create` is the user's consent to make missing folders. It also picks the action's name, so
  // only the key that was pressed looks busy.
  const add = (create: boolean) => {
    const job = async () => {
      const dropSent = sendFormDraft(server, addForm);
      // A refusal that names missing folders is turned into a question, but the error is still
      // thrown on. Nothing was added, so the steps below must not run, and the page needs to find
      // the error in `action.error`. The draft isn't dropped either, which leaves the typed path
      // for the second try.
      const answer = await addProjectRoot(path, create, { server }).catch((error) => {
        const missing = foldersToMake(error);
        if (missing.length > 0) setAsked({ path, folders: missing });
        throw error;
      });
      setAsked(undefined);
      onChanged(answer.roots);
      dropSent();
      // `folders` is still the list from before the change, as this render saw it, so the note can
      // be worded from both the old list and the answer.
      action.setNote(addedText(t, path, folders, answer));
    };
    return action.run(create ? 'create' : 'add', job, path);
  };

  // Submitting sends `false` even while the question is open; only the key beneath the question
  // sends `true`.
  return (
    <Form className="subpage-form" busy={action.busy} onSubmit={() => add(false)} onKeyDown={ignoreComposingEnter}>
      <Field
        label={t('projectRoots.addLabel')}
        value={fields.path}
        onChange={(event) => change({ path: event.target.value })}
        {...verbatimInput}
      />
      <KeyRow>
        <BusyKey type="submit" look="primary" busy={action.running === 'add'} waits={action.busy} disabled={!path}>
          {t('projectRoots.add')}
        </BusyKey>
      </KeyRow>
      {toMake && (
        <div ref={revealOpened} className="subpage-details">
          <Note>{t('projectRoots.wouldCreate', { list: toMake })}</Note>
          <GrantKeys of={toMake} busy={action.busy}>
            <KeyRow>
              <BusyKey busy={action.running === 'create'} onClick={() => add(true)}>
                {t('projectRoots.createFolders')}
              </BusyKey>
            </KeyRow>
          </GrantKeys>
        </div>
      )}
    </Form>
  );
}

/** The folders in which new projects are made: the default among them, adding, removing and making them again. */
export function ProjectFoldersPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const load = useLoad('folders', (signal) => fetchProjectRoots({ signal, server }));
  const folders = useWithRootChanges(server, load.data);
  const action = useAction();
  // A hook can't be skipped, so it also runs before the folders are known, with an empty list.
  usePageContext({ label: t('settings.projectFolders'), summary: foldersSummary(t, folders ?? []), server });

  const props = { server, action, onChanged: load.setData };
  // Whether to make a folder is a question, not a failure.
  const isAsked = foldersToMake(action.error).length > 0;
  // The form asks the question itself, so the error is taken out of the action given to the page,
  // or the refusal would be reported as a failure too. The rows and the form keep the full action.
  // A 404 on loading gets a text of its own.
  return (
    <SettingsSubPage
      title={t('settings.projectFolders')}
      server={server}
      load={load}
      errorText={(message) => (statusOf(load.error) === 404 ? t('projectRoots.old') : message)}
      action={isAsked ? { ...action, error: undefined } : action}
    >
      {folders && (
        <>
          <p className="hint">{t('projectRoots.intro')}</p>
          {folders.length > 0 && (
            <Section>
              <List>
                {folders.map((folder) => (
                  <FolderRow key={folder.path} folder={folder} folders={folders} {...props} />
                ))}
              </List>
            </Section>
          )}
          <AddFolder folders={folders} {...props} />
        </>
      )}
    </SettingsSubPage>
  );
}
