import type { FollowState, StageRecord } from '~/core/api/devices/stage';
import { threadPath } from '~/core/links/threadPath';
import { createStore } from '~/lib/store';
import { isAppPath } from '~/lib/text';
import { isListPath, viewOfPath } from './viewOfPath';

/** The device whose view this one mirrors. */
interface Followed {
  id: string;
  name: string;
}

/** Where this device stands in the app. */
export interface Place {
  path: string;
  query: string;
}

interface Move {
  to: string;
  title?: string;
}

/** The path that a record names, if it leads to what the record says is shown there. */
function namedPath({ path }: FollowState, view: string): string {
  const plain = path.replace(/[?#].*/s, '');
  return isAppPath(path) && viewOfPath(plain)?.view === view ? path : '';
}

/** What a followed device shows, under a key that names it, and where to go for it unless this one is there. */
function leadOf(record: FollowState, { path, query }: Place): { key: string; move?: Move } | undefined {
  const { session, title } = record;
  const view = record.view || (session ? 'thread' : '');
  const named = namedPath(record, view);
  const lead = (to: string, isThere: boolean, title?: string) => ({
    key: [view, view === 'thread' ? session : '', named].join('|'),
    move: isThere || to === path + query ? undefined : { to, title },
  });
  if (view === 'list') return lead(named || '/chats', !named && isListPath(path));
  if (view === 'page' && named) return lead(named, false);
  if (view !== 'thread' || !session) return undefined;
  const to = named || threadPath(session);
  return lead(to, to === path, title);
}

const sameStage = (one: StageRecord | null, other: StageRecord) =>
  one !== null && (['mode', 'live', 'at', 'by', 'auto'] as const).every((field) => one[field] === other[field]);

/** Turns the server's records into what this device does. */
export function createFollower() {
  const followed = createStore<Followed | null>(null);
  const stage = createStore<StageRecord | null>(null);
  let last: FollowState | undefined;
  let applied = '';

  function release(): void {
    followed.set(null);
    applied = '';
  }

  /** Answers the name of a device that this one begins to follow, and where to go. */
  function apply(record: FollowState, place: Place, onStage: boolean): { started?: string; move?: Move } {
    last = record;
    if (record.stage && !sameStage(stage.get(), record.stage)) stage.set(record.stage);
    const { phone: id, name } = record;
    if (!id) {
      release();
      return {};
    }
    const started = followed.get()?.id === id ? undefined : name;
    if (started !== undefined) followed.set({ id, name });
    if (onStage || record.stage?.mode === 'on') return { started };

    const lead = leadOf(record, place);
    if (!lead || lead.key === applied) return { started };
    applied = lead.key;
    return { started, move: lead.move };
  }

  return {
    followed,
    stage,
    apply,
    /** The user has taken this device back. */
    release,
    /** After something else had the screen: opens once more what the followed device shows. */
    applyAgain(place: Place) {
      applied = '';
      return last ? apply(last, place, false) : {};
    },
  };
}
