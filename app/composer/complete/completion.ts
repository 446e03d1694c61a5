import * as v from 'valibot';
import type { Command } from '~/core/api/conversations/conversations';
import { validItems } from '~/lib/data/fields';
import { groupBy, mergeUnique } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';
import { clip, collapseSpaces, searchFold, searchTest, unspaced, wideMarks } from '~/lib/text';

/** The word before the caret that a list offers to complete. */
export interface Completion {
  /** The index of its "@" or "/". */
  start: number;
  query: string;
}

/** A text and the caret's place in it. */
export interface TextEdit {
  text: string;
  caret: number;
}

/** Chinese and Japanese have no blank before it, and a wide "＠" of their own. */
export const mentionTrigger = new RegExp(`(?<=^|[\\s${unspaced}${wideMarks}])[@＠]([^\\s@＠[\\]]{0,40})$`, 'u');
export const slashTrigger = /^\/([^\s/]{0,40})$/;

export function findCompletion(beforeCaret: string, trigger: RegExp): Completion | null {
  const match = trigger.exec(beforeCaret);
  return match && { start: match.index, query: match[1] ?? '' };
}

/** Puts a token and exactly one space in place of what was typed for it, and the caret after that space. */
export function insertCompletion(text: string, { start, query }: Completion, token: string): TextEdit {
  const head = `${text.slice(0, start)}${token} `;
  return { text: head + text.slice(start + 1 + query.length).replace(/^ /, ''), caret: head.length };
}

/** Whose commands are offered: those of a session, or of an agent that would start in a folder. */
export interface CommandSource {
  session?: string;
  cwd?: string;
  agent?: string;
  server?: string;
}

export const commandSourceKey = ({ session, cwd = '', agent = '', server = '' }: CommandSource) =>
  session || [server, cwd, agent].join('|');

const maxRecent = 5;
const maxInline = 6;
const maxInlineGist = 80;

/** The names of the commands that were picked last, newest first. */
export const recentCommands = storedStore('mivora.slash.recent', validItems(v.string()), []);

export const rememberSlashCommand = (name: string) =>
  recentCommands.set((names) => mergeUnique([name], names).slice(0, maxRecent));

/** The commands of these names, in the names' order. Names that the server no longer lists are skipped. */
export const commandsNamed = (commands: Command[], names: string[]): Command[] =>
  names.flatMap((name) => commands.find((command) => command.name === name) ?? []);

/** The inline list's entries: the best matches of the query, or without one the recent commands first. */
export function inlineCommands(commands: Command[], typed: string, recent: string[]): Command[] {
  const isWanted = searchTest(typed);
  const ranked = typed
    ? [
        ...commands.filter(({ name }) => searchFold(name).startsWith(searchFold(typed))),
        ...commands.filter(({ name }) => isWanted(name)),
        ...commands.filter(({ description }) => isWanted(description)),
      ]
    : [...commandsNamed(commands, recent), ...commands];
  return [...new Set(ranked)].slice(0, maxInline);
}

export function searchCommands(commands: Command[], query: string): Command[] {
  const isWanted = searchTest(query);
  return commands.filter(({ name, description }) => isWanted(name, description));
}

export const ungrouped = 'Other';
/** The user's own commands come first, and their groups start open. */
export const ownGroups = ['This project', 'Yours'];

function slashGroupOrder(group: string): number {
  if (ownGroups.includes(group)) return ownGroups.indexOf(group);
  return group === 'Claude Code' ? 3 : 2;
}

/** The commands by group, in the order of the sheet. */
export const groupCommands = (commands: Command[]): [group: string, commands: Command[]][] =>
  [...groupBy(commands, ({ group }) => group || ungrouped)].sort(
    ([one], [other]) => slashGroupOrder(one) - slashGroupOrder(other) || one.localeCompare(other),
  );

const firstSentence = (text: string) => text.split(/(?<=[.!?])\s|(?<=[。！？])/, 1)[0] ?? '';
const withoutFullStop = (text: string) => text.replace(/[.。]$/, '');

/** The first sentence of a description, for a row of the sheet. */
export const commandGist = (description: string) => withoutFullStop(firstSentence(collapseSpaces(description)));

export const hasMoreThanGist = (description: string) =>
  withoutFullStop(collapseSpaces(description)) !== commandGist(description);

/** The first sentence of a description, cut to fit the inline list. */
export const inlineCommandGist = (description: string) =>
  clip(firstSentence(description), maxInlineGist).replace(/\s+…$/, '…');
