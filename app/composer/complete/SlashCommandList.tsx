/*
 * Offers an agent's commands while a leading "/" word is being typed, and opens the sheet of all
 * commands on request. Picks from the list and from the sheet end in the same insertion into the
 * composer's text.
 */
import { useState } from 'react';
import { fetchCommands } from '~/core/api/conversations/conversations';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { Note } from '~/shell/ui/Note';
import { CompletionList } from './CompletionList';
import {
  type CommandSource,
  commandSourceKey,
  inlineCommandGist,
  inlineCommands,
  recentCommands,
  rememberSlashCommand,
} from './commands';
import { insertCommand, slashTrigger } from './completion';
import { type CompletionTarget, useCompletion } from './useCompletion';

const LazyCommandsSheet = lazyPart(async () => (await import('./CommandsSheet')).CommandsSheet);

/** Loads while the list is open, and keeps the commands of a source once they are there. A failure counts as none. */
function useCommands(where: CommandSource, open: boolean) {
  const key = commandSourceKey(where);
  const [loadedKey, setLoadedKey] = useState<string>();
  // A closed list passes no key unless this very source has loaded before. When the source changes
  // while the list is closed, the keys differ and nothing is fetched until it opens again.
  const { data, error } = useLoad(open || loadedKey === key ? key : null, (signal) => fetchCommands(where, signal));
  if (data && loadedKey !== key) setLoadedKey(key);
  // Undefined means still loading and shows a note; an empty array means there is nothing to
  // offer, and hides the list.
  return error ? [] : data?.commands;
}

/** Turns a leading "/" into one of the agent's commands. */
export function SlashCommandList({ where, ...target }: CompletionTarget & { where: CommandSource }) {
  const t = useTranslate();
  const { open, apply } = useCompletion(target, slashTrigger);
  const commands = useCommands(where, open !== null);
  const recent = useStore(recentCommands);
  // Kept apart from `open`, so the sheet stays when the list under it closes.
  const [sheetOpen, setSheetOpen] = useState(false);
  // Reads the text at the moment of the pick, not at the last render.
  const insert = (command: string) => apply(insertCommand(target.text.get(), command));

  const options = inlineCommands(commands ?? [], open?.query ?? '', recent).map(({ name, description }) => ({
    key: name,
    title: `/${name}`,
    detail: inlineCommandGist(description),
    onPick() {
      rememberSlashCommand(name);
      insert(`/${name}`);
    },
  }));
  return (
    <>
      {open && commands?.length !== 0 && (
        <CompletionList label={t('composer.commands')} className="slash-inline" options={options}>
          {!options.length && <Note>{t(commands ? 'composer.nothingMatches' : 'composer.askingHost')}</Note>}
          {commands && (
            <button type="button" className="menu-item slash-all" onClick={() => setSheetOpen(true)}>
              {t('composer.allCommands')}
            </button>
          )}
        </CompletionList>
      )}
      {sheetOpen && <LazyCommandsSheet where={where} onPick={insert} onClose={() => setSheetOpen(false)} />}
    </>
  );
}
