/*
 * Shows every command of one agent in a sheet, fetched for the given source, and hands the picked
 * one back as "/name". Without a query the rows stand under the recent commands and then in groups
 * that fold; a query replaces all of that with one flat list of matches. Either way the rows come
 * from the same helper, so a pick takes the same path: it is remembered, the sheet closes, and the
 * caller gets the command.
 */
import { ChevronDown, ChevronRight, Info } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type Command, fetchCommands } from '~/core/api/conversations/conversations';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import {
  type CommandSource,
  commandGist,
  commandSourceKey,
  commandsNamed,
  groupCommands,
  hasMoreThanGist,
  ownGroups,
  recentCommands,
  rememberSlashCommand,
  searchCommands,
  ungrouped,
} from './completion';
import './commandsSheet.css';

interface CommandRowProps {
  command: Command;
  /**
   * The group's name, for a row that stands in no group. An empty string shows no badge.
   */
  tag?: string;
  onPick: () => void;
}

/** One command in the sheet, with a key for the rest of a long description. */
function CommandRow({ command: { name, description }, tag, onPick }: CommandRowProps) {
  const t = useTranslate();
  // Folded, the row shows the first sentence without its full stop: "Ship it.  Then rest." becomes
  // "Ship it" and gets the key, while "Uses version 2.4 only." has no more to show and gets none.
  // The key stands beside the pick button, not in it, so that unfolding doesn't pick.
  const [expanded, setExpanded] = useState(false);
  return (
    <div className="slash-row">
      <button type="button" className="menu-item slash-pick" onClick={onPick}>
        {/* A plugin's commands are named "plugin:command". */}
        <strong>/{name.split(':').at(-1)}</strong> {tag && <span className="badge slash-tag">{tag}</span>}{' '}
        {description && (
          <span className={expanded ? 'slash-desc open' : 'slash-desc'}>
            {expanded ? description : commandGist(description)}
          </span>
        )}
      </button>
      {hasMoreThanGist(description) && (
        <Key
          look="icon"
          className="slash-more"
          on={expanded}
          aria-label={t(expanded ? 'composer.less' : 'composer.moreAboutIt')}
          aria-expanded={expanded}
          onClick={() => setExpanded(!expanded)}
        >
          <Info size="1em" aria-hidden />
        </Key>
      )}
    </div>
  );
}

function CommandGroup({ group, count, children }: { group: string; count: number; children: ReactNode }) {
  const t = useTranslate();
  // Read only on mount. A search unmounts the groups, so once it is cleared they are back to their
  // starting state, whatever the user had folded.
  const [open, setOpen] = useState(ownGroups.includes(group));
  const Chevron = open ? ChevronDown : ChevronRight;
  return (
    <section>
      <h3>
        <button type="button" className="menu-item" aria-expanded={open} onClick={() => setOpen(!open)}>
          {group === ungrouped ? t('composer.slashOther') : group} <span className="slash-count">{count}</span>
          <Chevron size="1.2em" aria-hidden />
        </button>
      </h3>
      {open && children}
    </section>
  );
}

interface CommandsSheetProps {
  where: CommandSource;
  /** Gets the command as it is typed: "/name". */
  onPick: (command: string) => void;
  onClose: () => void;
}

/** All commands of an agent, in groups and with a search. */
export function CommandsSheet({ where, onPick, onClose }: CommandsSheetProps) {
  const t = useTranslate();
  const load = useLoad(commandSourceKey(where), (signal) => fetchCommands(where, signal));
  const [search, setSearch] = useState('');
  const commands = load.data?.commands ?? [];
  // One list of recent names serves all sources, so names that this agent doesn't have drop out
  // here.
  const recent = commandsNamed(commands, useStore(recentCommands));
  // " /rev " searches for "rev", and a lone "/" counts as no query, which leaves the groups in
  // view.
  const query = search.trim().replace(/^[/／]/, '');
  const found = searchCommands(commands, query);

  // The full name goes out, although the row shows only what follows the last colon. Closing first
  // loses nothing: the caller's `onPick` still holds the values of the render it came from.
  const pick = ({ name }: Command) => {
    rememberSlashCommand(name);
    onClose();
    onPick(`/${name}`);
  };
  // A command can be both in the recent ones and in its group. Their rows have different parents,
  // so the equal keys don't clash.
  const row = (command: Command) => (
    <CommandRow key={command.name} command={command} tag={query && command.group} onPick={() => pick(command)} />
  );

  const title = t('composer.commands');
  const find = t('composer.findCommand');
  return (
    <Sheet label={title} className="action-sheet slash-sheet" onClose={onClose}>
      <div className="slash-find">
        <input
          className="input"
          type="search"
          autoCapitalize="none"
          value={search}
          placeholder={find}
          aria-label={find}
          onChange={(event) => setSearch(event.target.value)}
        />
        <DictateButton prompt={find} onHeard={setSearch} />
      </div>
      <LoadState
        of={load}
        loadingText={t('composer.askingHost')}
        empty={!found.length && t(query ? 'composer.nothingMatches' : 'composer.noCommands')}
      />
      <div className="slash-list">
        {query ? (
          found.map(row)
        ) : (
          <>
            {recent.length > 0 && (
              <section>
                <h3 className="slash-recent">{t('composer.recent')}</h3>
                {recent.map(row)}
              </section>
            )}
            {groupCommands(commands).map(([group, members]) => (
              <CommandGroup key={group} group={group} count={members.length}>
                {members.map(row)}
              </CommandGroup>
            ))}
          </>
        )}
      </div>
    </Sheet>
  );
}
