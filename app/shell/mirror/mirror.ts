import type { FollowState, StageRecord } from '~/core/api/devices/stage';
import { threadPath } from '~/core/net/links/threadLinks';
import type { Id } from '~/lib/data/fields';
import { createStore } from '~/lib/store';
import { isAppPath } from '~/lib/text';
import { isListPath, viewOfPath } from './viewOfPath';

/** The device whose view this one mirrors. */
interface MirroredDevice {
  id: Id;
  name: string;
}

/** This device's current location. */
export interface ShownAddress {
  path: string;
  query: string;
}

interface Move {
  to: string;
  title?: string;
}

/** The record's path, if it matches the view that the record describes. */
function namedPath({ path }: FollowState, view: string): string {
  const plain = path.replace(/[?#].*/s, '');
  return isAppPath(path) && viewOfPath(plain)?.view === view ? path : '';
}

/** A key that identifies the mirrored view, and the path to navigate to unless this device is already there. */
function leadOf(record: FollowState, { path, query }: ShownAddress): { key: string; move?: Move } | undefined {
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

/** Turns the server's follow records into navigation. */
export function createMirror() {
  const device = createStore<MirroredDevice | null>(null);
  const stage = createStore<StageRecord | null>(null);
  let last: FollowState | undefined;
  let applied = '';

  function release(): void {
    device.set(null);
    applied = '';
  }

  /** Returns the mirrored device's name when mirroring starts, and where to navigate. */
  function apply(record: FollowState, place: ShownAddress, onStage: boolean): { started?: string; move?: Move } {
    last = record;
    if (record.stage && !sameStage(stage.get(), record.stage)) stage.set(record.stage);
    const { phone: id, name } = record;
    if (!id) {
      release();
      return {};
    }
    const started = device.get()?.id === id ? undefined : name;
    if (started !== undefined) device.set({ id, name });
    if (onStage || record.stage?.mode === 'on') return { started };

    const lead = leadOf(record, place);
    if (!lead || lead.key === applied) return { started };
    applied = lead.key;
    return { started, move: lead.move };
  }

  return {
    device,
    stage,
    apply,
    /** The user has stopped mirroring. */
    release,
    /** Reopens the mirrored view after the stage has ended. */
    applyAgain(place: ShownAddress) {
      applied = '';
      return last ? apply(last, place, false) : {};
    },
  };
}
