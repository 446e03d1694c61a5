/*
 * Answers the `/org` routes for lists, searches, captures and changes to single headings. Reading
 * routes take sections from `allSections` or files from `orgPaths` and narrow them down here. Most
 * changing routes look their heading up with `findSection` first and then write through
 * `changeSection` or `moveSection`, while a capture is appended to the inbox. The subject's own
 * state holds the chats started about a note and whether the lists are given names; the notes
 * themselves are reached through the server.
 */
import { nowSeconds } from '../../../../app/lib/time';
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { addOrgSamples, addSmallOrgSamples } from '../../samples/orgFiles';
import { defineSubject } from '../../subject';
import { startThread } from '../conversation/newChat';
import { readDocument } from './documents';
import {
  allSections,
  appendSection,
  changeSection,
  findSection,
  listedSection,
  moveSection,
  nextDay,
  orgPaths,
  orgStamp,
  orgStates,
  readNote,
} from './orgFiles';

interface View {
  kind: string;
  path: string;
  name: string;
  label: string;
}

const inbox = 'inbox.org';
const notesFolder = 'notes/';

const fileView = (name: string, label: string, path = `${name}.org`): View => ({ kind: 'file', path, name, label });
const views = [
  fileView('inbox', 'Inbox'),
  fileView('next', 'Next actions', 'next-actions.org'),
  fileView('waiting', 'Waiting for', 'waiting-for.org'),
  fileView('someday', 'Someday'),
  fileView('harbour', 'Harbour'),
  fileView('routines', 'Routines'),
  { kind: 'folder', path: notesFolder, name: 'notes', label: 'Notes' },
];

/**
 * Takes anything with a `state`, so it serves both for sections and for a bare state that a
 * request asks for.
 */
const isDone = ({ state }: { state: string }) => orgStates.done.includes(state);

const emptyState = () => ({
  /** Whether it names its lists. Some servers only tell which files there are. */
  namesViews: true,
  chats: [] as { path: unknown; at: number; session: string; title: string }[],
});

/**
 * The age in seconds is the square of the text's length: 300 characters make a note 90,000 seconds
 * old, which is 25 hours.
 */
function listFile(server: StandIn, path: string) {
  const { title, text } = readDocument(server, path);
  // The `m` flag lets the tag line stand anywhere in the text. The colons on both sides keep a tag
  // such as `:drafts:` from counting.
  const draft = /^#\+filetags:.*:draft:/m.test(text);
  // Longer notes count as older, so that the samples have different ages.
  return { path, title, draft, mtime: nowSeconds() - text.length ** 2 };
}

/**
 * `agenda` is not among `views`, so it has to be handled before the lookup, which would answer
 * 404. A file view shows top-level headings, a folder view shows files, and the filter for done
 * sections has no effect on the latter.
 */
function listView(server: StandIn, name: string, withDone: boolean) {
  const sections = allSections(server).filter((section) => withDone || !isDone(section));
  if (name === 'agenda') return sections.map(listedSection).filter(({ date }) => date);
  const view = views.find((each) => each.name === name);
  if (!view) throw new HttpError(404, 'There is no such view.');
  if (view.kind === 'file')
    return sections.filter(({ path, level }) => path === view.path && level === 1).map(listedSection);
  return orgPaths(server)
    .filter((path) => path.startsWith(view.path))
    .map((path) => listFile(server, path));
}

/** Marks the next heading of the same level as what to do next. */
function startNextStep(server: StandIn, path: string, title: string) {
  // The order of the sections matters here, since the next step is the first one of equal level
  // after the done heading. With levels 1, 2, 2 and the done heading at index 1, that is index 2.
  // If the title isn't found, `done` is -1 and `inFile[done]` is undefined, so no numeric level
  // matches and nothing is started.
  const inFile = allSections(server).filter((section) => section.path === path);
  const done = inFile.findIndex((section) => section.title === title);
  const next = inFile.find(({ level }, at) => at > done && level === inFile[done]?.level);
  if (!next) return undefined;
  changeSection(server, next, { state: 'NEXT' });
  return { title: next.title };
}

/**
 * Notes and tasks: the Org files on the disk of the `files` subject, in lists, and changed heading by heading. A test that needs
 * it sets `server.features.org` and fills the inbox with `writeTasks`.
 */
export const organiser = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get('/org', () => ({
      profile: null,
      capture_file: inbox,
      states: orgStates,
      refile_targets: [
        { name: 'next', label: 'Next actions', path: 'next-actions.org' },
        { name: 'tickler', label: 'Tickler', path: 'tickler.org', needs_date: true },
        { name: 'someday', label: 'Someday', path: 'someday.org' },
        { name: 'inbox', label: 'Inbox', path: inbox },
      ],
      views: state.namesViews ? views : views.map(({ kind, path }) => ({ kind, path })),
    })),
    get('/org/view', ({ query }) => ({ items: listView(server, query.get('name') ?? '', query.has('done')) }), {
      behind: 'lists',
    }),
    get('/org/todos', ({ query }) => {
      // An empty `q` matches every open heading, because each string includes the empty string.
      const words = (query.get('q') ?? '').toLowerCase();
      const open = allSections(server).filter(({ state }) => orgStates.open.includes(state));
      return { items: open.filter(({ title }) => title.toLowerCase().includes(words)).map(listedSection) };
    }),
    get('/org/search', ({ query }) => {
      const words = (query.get('q') ?? '').toLowerCase();
      // The mere presence of `all` widens the search to the notes folder; its value is not looked
      // at.
      const isSearched = ({ path }: { path: string }) => query.has('all') || !path.startsWith(notesFolder);
      const notes = orgPaths(server).map((path) => listFile(server, path));
      // Sections match on their whole text, but files on their title alone, so one search can give
      // a file and headings from inside it.
      const sections = allSections(server).filter(({ lines }) => lines.join('\n').toLowerCase().includes(words));
      return {
        items: [
          ...notes.filter(({ title }) => title.toLowerCase().includes(words)),
          ...sections.map(listedSection),
        ].filter(isSearched),
      };
    }),
    get('/org/read', ({ query }) => {
      const path = query.get('path') ?? '';
      // A missing `at` becomes 0, since `Number(null)` is 0. That agrees with the default that
      // `/org/ask` stores, so chats about a note without a position are found again.
      const at = Number(query.get('at'));
      const chats = state.chats.filter((chat) => chat.path === path && chat.at === at);
      return { ...readNote(server, path, at), chats };
    }),
    post('/org/ask', ({ body }) => {
      const { session, title } = startThread(server, String(body.text)).row;
      // New chats go to the front, so a note lists its latest chat first.
      state.chats.unshift({ path: body.path, at: Number(body.at ?? 0), session, title });
      return { session };
    }),
    post('/org/capture', ({ body }) => {
      const [title = '', ...below] = String(body.text).split('\n');
      const state = body.kind === 'note' ? '' : 'TODO';
      // A note has an empty state, which the filter drops; otherwise two spaces would follow the
      // star.
      const head = ['*', state, title].filter(Boolean).join(' ');
      // Org expects the property drawer right under the heading, so it goes in before the body.
      const link = body.session ? [':PROPERTIES:', `:SESSION: ${body.session}`, ':END:'] : [];
      return { ...appendSection(server, inbox, [head, ...link, ...below]), title, state };
    }),
    post('/org/link', ({ body }) => {
      changeSection(server, findSection(server, body), { session: String(body.session) });
    }),
    post('/org/state', ({ body }) => {
      const section = findSection(server, body);
      const { path, at, title, planning } = section;
      const state = String(body.state);
      // A done task for which `nextDay` gives a day is moved on to that day instead of being
      // closed. Its state stays as it was, and the early return also keeps the next sibling from
      // being started.
      const next = isDone({ state }) ? nextDay(planning.SCHEDULED) : undefined;
      if (next) {
        changeSection(server, section, { planning: { ...planning, SCHEDULED: next.stamp } });
        return { path, at, repeated: true, next: next.day };
      }
      changeSection(server, section, { state });
      // `lines` is a list, so the trigger must be a whole line, exactly as written here. The
      // sibling is looked up after the change above, from freshly requested sections.
      const hasNextStep = isDone({ state }) && section.lines.includes(':TRIGGER: next-sibling');
      return { path, at, triggered: hasNextStep ? startNextStep(server, path, title) : undefined };
    }),
    post('/org/date', ({ body: { kind, date, time, ...named } }) => {
      const section = findSection(server, named);
      const stampKind = kind === 'deadline' ? 'DEADLINE' : 'SCHEDULED';
      // Taking the old stamp out of `planning` leaves the other kind untouched, so setting a
      // deadline keeps the scheduled date.
      const { [stampKind]: old, ...others } = section.planning;
      // The repeat is carried over to the new date: `+7d` in the old stamp gives 7, and a stamp
      // without one gives 0.
      const [, repeatDays = 0] = /\+(\d+)d/.exec(old ?? '') ?? [];
      // An empty or missing date gives an empty stamp, and the next line then leaves this kind
      // out, which removes the date.
      const stamp = date ? orgStamp(String(date), String(time ?? ''), Number(repeatDays)) : '';
      const planning = stamp ? { ...others, [stampKind]: stamp } : others;
      changeSection(server, section, { planning });
      return { path: section.path, at: section.at };
    }),
    post('/org/priority', ({ body: { priority, ...named } }) => {
      const section = findSection(server, named);
      changeSection(server, section, { priority: String(priority) });
      return { path: section.path, at: section.at };
    }),
    post('/org/refile', ({ body: { to, date, ...named } }) => {
      const section = findSection(server, named);
      const place = moveSection(server, section, String(to));
      if (!date) return place;
      // The section read before the move still describes the old place, so it is looked up anew at
      // the place that the move returned before its date is set.
      const moved = findSection(server, { ...place, title: section.title });
      changeSection(server, moved, { planning: { ...moved.planning, SCHEDULED: orgStamp(String(date)) } });
      return place;
    }),
  ],
  samples(_, server) {
    server.features.org = true;
    addOrgSamples(server);
  },
  secondSamples(state, server) {
    server.features.org = true;
    // With this off, `/org` gives just the kind and path of its views, without names or labels.
    state.namesViews = false;
    addSmallOrgSamples(server);
  },
});
