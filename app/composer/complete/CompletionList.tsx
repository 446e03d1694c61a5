import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { useBoxFocus } from '~/composer/box/boxFocus';
import { type ComposerText, placeInText, textWithLive } from '~/composer/composerText';
import { placeCaret } from '~/composer/useComposer';
import { fetchCommands } from '~/core/api/conversations/conversations';
import { refTo } from '~/core/api/conversations/refs';
import { filterConversations, referableConversations } from '~/core/sessions/drafts/picker';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useBackClose } from '~/shell/overlay/backStack';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import {
  type CommandSource,
  type Completion,
  commandSourceKey,
  findCompletion,
  inlineCommandGist,
  inlineCommands,
  insertCompletion,
  mentionTrigger,
  recentCommands,
  rememberSlashCommand,
  slashTrigger,
  type TextEdit,
} from './completion';
import './complete.css';

/** The composer that a completion list works on. */
interface CompletionTarget {
  text: ComposerText;
  box: RefObject<HTMLTextAreaElement | null>;
}

/** While the user types, the box already holds the new text. A text that was set by code counts up to its end. */
function beforeCaret({ text, box: { current: box } }: CompletionTarget): string {
  const typed = box !== null && box === document.activeElement && box.value === textWithLive(text);
  return typed ? text.get().slice(0, placeInText(text, box.selectionStart)) : text.get();
}

/**
 * Watches a composer's text for a trigger. `open` is the word to complete, or null. It is closed while the user isn't
 * writing. Escape and Back close it until the trigger is typed anew. `apply` puts the completed text into the box.
 */
function useCompletion({ text, box }: CompletionTarget, trigger: RegExp) {
  const [found, setFound] = useState<Completion | null>(null);
  const dismissedStart = useRef<number>(undefined);
  const open = useBoxFocus() ? found : null;

  useEffect(() => {
    const look = () => {
      const next = findCompletion(beforeCaret({ text, box }), trigger);
      if (!next) dismissedStart.current = undefined;
      setFound(next?.start === dismissedStart.current ? null : next);
    };
    // The user may have typed the trigger before this code was loaded.
    if (box.current === document.activeElement) look();
    return text.subscribe(look);
  }, [text, box, trigger]);

  useBackClose(open !== null, () => {
    dismissedStart.current = found?.start;
    setFound(null);
    // The list is about to disappear, and would take the focus with it.
    if (document.activeElement?.closest('.mention-list')) box.current?.focus();
  });

  const apply = (edit: TextEdit) => {
    text.set(edit.text);
    setFound(null);
    placeCaret(box, text, edit.caret);
  };
  return { open, apply };
}

interface CompletionOption {
  key: string;
  title: string;
  detail?: string;
  onPick: () => void;
}

interface CompletionListProps {
  label: string;
  className?: string;
  options: CompletionOption[];
  /** Shown under the options. */
  children?: ReactNode;
}

/** The list that pops up above the composer. Pressing it leaves the focus in the text box; Tab reaches it. */
function CompletionList({ label, className = '', options, children }: CompletionListProps) {
  return (
    <div className="mention-anchor" onPointerDownCapture={keepFocus} data-no-sheet-drag>
      <div className={`menu mention-list ${className}`.trim()}>
        {options.length > 0 && (
          <div role="listbox" aria-label={label}>
            {options.map(({ key, title, detail, onPick }) => (
              <button
                key={key}
                type="button"
                className="menu-item"
                role="option"
                aria-selected={false}
                onClick={onPick}
              >
                <span className="mention-title">{title}</span>{' '}
                {detail && <span className="mention-project">{detail}</span>}
              </button>
            ))}
          </div>
        )}
        {children}
      </div>
    </div>
  );
}

const maxEntries = 6;

interface MentionListProps extends CompletionTarget {
  /** The server that will get the message. */
  server: string;
}

/** Turns "@" and a few letters into a reference to another conversation. */
function MentionList({ server, ...target }: MentionListProps) {
  const t = useTranslate();
  const { open, apply } = useCompletion(target, mentionTrigger);
  const place = open && String(open.start);
  const { data: recent = [] } = useLoad(place, () => referableConversations(server));
  const isShort = open?.query && filterConversations(recent, open.query, maxEntries).length < maxEntries;
  const older = useLoad(isShort ? place : null, () => referableConversations(server, true), { debounceMs: 250 });
  if (!open) return null;

  const known = new Set(recent.map(({ session }) => session));
  const all = [...recent, ...(older.data ?? []).filter(({ session }) => !known.has(session))];
  const options = filterConversations(all, open.query, maxEntries).map(({ session, title, detail }) => ({
    key: session,
    title,
    detail,
    onPick() {
      apply(insertCompletion(target.text.get(), open, refTo(title, session)));
    },
  }));
  if (!options.length && !older.loading && !older.error) return null;
  return (
    <CompletionList label={t('composer.referToThread')} options={options}>
      {(!options.length || older.error) && <LoadState of={older} />}
    </CompletionList>
  );
}

const LazyCommandsSheet = lazyPart(async () => (await import('./CommandsSheet')).CommandsSheet);

/** Loads while the list is open, and keeps the commands of a source once they are there. A failure counts as none. */
function useCommands(where: CommandSource, open: boolean) {
  const key = commandSourceKey(where);
  const [loadedKey, setLoadedKey] = useState<string>();
  const { data, error } = useLoad(open || loadedKey === key ? key : null, (signal) => fetchCommands(where, signal));
  if (data && loadedKey !== key) setLoadedKey(key);
  return error ? [] : data?.commands;
}

/** Turns a leading "/" into one of the agent's commands. */
function SlashCommandList({ where, ...target }: CompletionTarget & { where: CommandSource }) {
  const t = useTranslate();
  const { open, apply } = useCompletion(target, slashTrigger);
  const commands = useCommands(where, open !== null);
  const recent = useStore(recentCommands);
  /** What the command replaces that is chosen in the sheet. */
  const [inSheet, setInSheet] = useState<Completion | null>(null);
  const insert = (typed: Completion, command: string) => apply(insertCompletion(target.text.get(), typed, command));

  const options = inlineCommands(commands ?? [], open?.query ?? '', recent).map(({ name, description }) => ({
    key: name,
    title: `/${name}`,
    detail: inlineCommandGist(description),
    onPick() {
      rememberSlashCommand(name);
      if (open) insert(open, `/${name}`);
    },
  }));
  return (
    <>
      {open && commands?.length !== 0 && (
        <CompletionList label={t('composer.commands')} className="slash-inline" options={options}>
          {!options.length && <Note>{t(commands ? 'composer.nothingMatches' : 'composer.askingHost')}</Note>}
          {commands && (
            <button type="button" className="menu-item slash-all" onClick={() => setInSheet(open)}>
              {t('composer.allCommands')}
            </button>
          )}
        </CompletionList>
      )}
      {inSheet && (
        <LazyCommandsSheet
          where={where}
          onPick={(command) => insert(inSheet, command)}
          onClose={() => setInSheet(null)}
        />
      )}
    </>
  );
}

/** What completes the words of a message to an agent: references and, with `commandsOf`, its commands. */
export function Completions({ commandsOf, ...target }: MentionListProps & { commandsOf?: CommandSource }) {
  return (
    <>
      <MentionList {...target} />
      {commandsOf && <SlashCommandList {...target} where={commandsOf} />}
    </>
  );
}
