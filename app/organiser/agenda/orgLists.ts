import { type HeadingRef, isOrgHeading, type OrgEntry, type OrgHeading } from '~/core/api/organiser/org';
import { changesByList } from '~/core/net/routing/changesByList';
import { serverStore } from '~/core/servers/serverStore';
import { orgConfig } from '~/organiser/note/orgConfig';

/** An entry of a list of notes and tasks, with the address of the server that has it. */
export type ListedEntry = OrgEntry & { server: string };
export type AgendaEntry = OrgHeading & { server: string };

/** A heading's title as it is shown: of a link, only its label. */
export const shownTitle = ({ title }: Pick<OrgEntry, 'title'>) =>
  title.replace(/\[\[(?:[^\]]*\]\[)?([^\]]*)\]\]/g, '$1');

interface ListRead {
  server: string;
  items: ListedEntry[];
  /** The day on which it was read. */
  today: string;
}

/** The names of the lists that every server has. It may name further ones. */
export const agendaView = 'agenda';
export const inboxView = 'inbox';

/** By view. Shown until the next read answers, so that the page does not jump when the user comes back to it. */
export const lastReads = serverStore<Readonly<Record<string, ListRead>>>({});

/** By view. */
export const changes = changesByList<ListedEntry[]>();

type ChangeList = (items: ListedEntry[]) => ListedEntry[];

/** Shows a change that a server has made in every list of it, also in those that are opened later: they may be behind. */
export function noteInLists(server: string, change: ChangeList, except?: string): void {
  const views = [agendaView, inboxView, ...orgConfig(server).views.map(({ name }) => name)];
  for (const view of new Set(views)) if (view !== except) changes.note(view, server, change);
}

/** Shows in a list what has just come to it: the list may be behind. */
export function noteAdded(view: string, server: string, entry: OrgEntry): void {
  const isIt = ({ path, title }: OrgEntry) => path === entry.path && title === entry.title;
  changes.note(view, server, (items) => (items.some(isIt) ? items : [...items, { ...entry, server }]));
}

/** The name of the list that shows a file; undefined if there is none. */
export function viewOfFile(server: string, path: string): string | undefined {
  const { captureFile, views } = orgConfig(server);
  return path === captureFile ? inboxView : views.find((view) => view.path === path)?.name;
}

/** Changes a heading wherever it is listed, or takes it out with null. The place tells it from others of the same title. */
export function changeHeading({ path, at, title }: HeadingRef, change: Partial<OrgHeading> | null): ChangeList {
  const isAlike = (item: ListedEntry) => isOrgHeading(item) && item.path === path && item.title === title;
  // Of two such headings, a later read may have only the other one: lists leave out what is done.
  const readBefore = Object.values(lastReads.get()).map(({ items }) => items);
  return (items) => {
    const isAlone = [items, ...readBefore].every((list) => list.filter(isAlike).length < 2);
    const isIt = (item: ListedEntry) => isAlike(item) && (isAlone || item.at === at);
    return items.flatMap((item) => (isIt(item) ? (change ? [{ ...item, ...change }] : []) : [item]));
  };
}
