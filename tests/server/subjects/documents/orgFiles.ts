import { posix } from 'node:path';
import { localDay } from '../../../../app/lib/time';
import { orgHeadingPattern, parsePlanning, planningLine } from '../../../../app/organiser/note/orgText';
import { Bytes, HttpError } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { files } from '../conversation/files';
import { orgFolder, readDocument, type TitledText } from './documents';

export const orgStates = { open: ['TODO', 'NEXT', 'WAITING', 'SOMEDAY'], done: ['DONE', 'CANCELLED'] };
const allStates = [...orgStates.open, ...orgStates.done];

export const dayIn = (days: number) => localDay(new Date(Date.now() + days * 86_400_000));

/** A date as Org files write it, such as "<2026-12-24 Thu 17:30 +3d>". */
export function orgStamp(day: string, time = '', repeatDays = 0): string {
  const weekday = new Date(`${day}T12:00`).toLocaleDateString('en', { weekday: 'short' });
  return `<${[day, weekday, time, repeatDays && `+${repeatDays}d`].filter(Boolean).join(' ')}>`;
}

/** When a heading is scheduled, due or was closed, as the line below it says. */
type Planning = Partial<Record<'SCHEDULED' | 'DEADLINE' | 'CLOSED', string>>;

const readPlanning = (section: string): Planning =>
  Object.fromEntries([...planningLine(section).matchAll(/([A-Z]+): (<.*?>|\[.*?\])/g)].map(([, ...entry]) => entry));

const planningText = (planning: Planning) =>
  Object.entries(planning)
    .map(([kind, stamp]) => `${kind}: ${stamp}`)
    .join(' ');

/** A heading with everything under it. `lines` has its text from the line `at` on, counted from 1. */
export interface OrgSection {
  path: string;
  at: number;
  lines: string[];
  level: number;
  state: string;
  priority: string;
  title: string;
  tags: string;
  planning: Planning;
  session: string | undefined;
}

const headingPattern = new RegExp(
  `^(?<stars>\\*+)\\s+(?:(?<state>${allStates.join('|')})\\s+)?(?:\\[#(?<priority>[A-Z])\\]\\s+)?(?<title>.*?)(?<tags>\\s+:\\S+:)?$`,
);

const levelOf = (line: string) => orgHeadingPattern.exec(line)?.groups?.stars?.length ?? Number.POSITIVE_INFINITY;

function readSection(path: string, lines: string[], index: number): OrgSection | undefined {
  const {
    stars,
    state = '',
    priority = '',
    title = '',
    tags = '',
  } = headingPattern.exec(lines[index] ?? '')?.groups ?? {};
  if (!stars) return undefined;
  const end = lines.findIndex((line, other) => other > index && levelOf(line) <= stars.length);
  const own = lines.slice(index, end < 0 ? undefined : end);
  const session = own.map((line) => /^:SESSION: (.+)/.exec(line)?.[1]).find(Boolean);
  const planning = readPlanning(own.join('\n'));
  return { path, at: index + 1, lines: own, level: stars.length, state, priority, title, tags, planning, session };
}

const linesOf = (server: StandIn, path: string) => readDocument(server, path).text.split('\n');

const sectionsIn = (server: StandIn, path: string): OrgSection[] => {
  const lines = linesOf(server, path);
  return lines.flatMap((_, index) => readSection(path, lines, index) ?? []);
};

/** The paths of all Org files, below the Org folder. */
export const orgPaths = (server: StandIn) =>
  [...server.state(files).disk.keys()]
    .filter((path) => path.startsWith(`${orgFolder}/`) && path.endsWith('.org'))
    .map((path) => path.slice(orgFolder.length + 1));

export const allSections = (server: StandIn) => orgPaths(server).flatMap((path) => sectionsIn(server, path));

export function writeOrgFile(server: StandIn, path: string, text: string): void {
  server.state(files).disk.set(posix.resolve(orgFolder, path), new Bytes(text, 'text/plain'));
}

/** An Org file, or the heading on line `at` with everything under it. */
export function readNote(server: StandIn, path: string, at: number): TitledText {
  const whole = readDocument(server, path);
  if (!at) return whole;
  const section = readSection(path, whole.text.split('\n'), at - 1);
  if (!section) throw new HttpError(409, 'That heading is no longer there.');
  return { title: section.title, text: section.lines.join('\n') };
}

/** The heading that a change names: the one at that place, else the one of that title. */
export function findSection(server: StandIn, named: { path?: unknown; at?: unknown; title?: unknown }): OrgSection {
  const alike = sectionsIn(server, String(named.path)).filter(({ title }) => title === named.title);
  const found = alike.find(({ at }) => at === named.at) ?? alike[0];
  if (!found) throw new HttpError(409, 'That heading is no longer there.');
  return found;
}

/** How a heading is listed. */
export function listedSection({ path, at, level, state, priority, title, planning, session }: OrgSection) {
  const stamps = parsePlanning(planningText(planning)).filter(({ kind }) => kind !== 'CLOSED');
  const { date = '', time = '' } = stamps[0] ?? {};
  const overdue = date !== '' && date < dayIn(0);
  return { path, at, level, state, priority: priority || undefined, title, date, time, overdue, session };
}

function replaceSection(server: StandIn, { path, at, lines }: OrgSection, by: string[]): void {
  writeOrgFile(
    server,
    path,
    linesOf(server, path)
      .toSpliced(at - 1, lines.length, ...by)
      .join('\n'),
  );
}

/** Writes a heading anew, with other words, dates or a linked thread. */
export function changeSection(server: StandIn, section: OrgSection, change: Partial<OrgSection>): void {
  const { level, state, priority, title, tags, planning, lines, session } = { ...section, ...change };
  const head = ['*'.repeat(level), state, priority && `[#${priority}]`, title].filter(Boolean).join(' ') + tags;
  const dates = planningText(planning);
  const below = lines.slice(planningLine(lines.join('\n')) ? 2 : 1);
  const link = session && session !== section.session ? [':PROPERTIES:', `:SESSION: ${session}`, ':END:'] : [];
  replaceSection(server, section, [head, ...(dates ? [dates] : []), ...link, ...below]);
}

/** Adds a heading at the end of a file, and returns its place. */
export function appendSection(server: StandIn, path: string, lines: string[]) {
  const before = orgPaths(server).includes(path) ? readDocument(server, path).text.trimEnd() : `#+title: ${path}`;
  writeOrgFile(server, path, `${before}\n\n${lines.join('\n').trimEnd()}\n`);
  return { path, at: before.split('\n').length + 2 };
}

/** Moves a heading with everything under it to the end of another file. */
export function moveSection(server: StandIn, section: OrgSection, to: string) {
  replaceSection(server, section, []);
  const up = section.level - 1;
  return appendSection(
    server,
    to,
    section.lines.map((line) => (orgHeadingPattern.test(line) ? line.slice(up) : line)),
  );
}

/** The day in a stamp, moved on by its repeater until it is after today; undefined without one. */
export function nextDay(stamp = ''): { stamp: string; day: string } | undefined {
  const [, date, time, repeat] = /(\d{4}-\d\d-\d\d) \S+(?: (\d\d:\d\d))? \+(\d+)d/.exec(stamp) ?? [];
  if (!date) return undefined;
  const next = new Date(`${date}T12:00`);
  do next.setDate(next.getDate() + Number(repeat));
  while (localDay(next) <= dayIn(0));
  const day = localDay(next);
  return { stamp: orgStamp(day, time, Number(repeat)), day };
}

export interface Task {
  title: string;
  state: string;
  /** Counted from today. */
  inDays: number;
  /** Marking it done moves it on by this many days. */
  repeatDays?: number;
}

/** Fills the inbox with tasks. */
export function writeTasks(server: StandIn, tasks: Task[]): void {
  const lines = tasks.map(
    ({ title, state, inDays, repeatDays }) =>
      `* ${state} ${title}\nSCHEDULED: ${orgStamp(dayIn(inDays), '', repeatDays)}`,
  );
  writeOrgFile(server, 'inbox.org', lines.join('\n'));
}
