import * as v from 'valibot';
import { reportTidySent } from '~/core/api/server/reports';
import { fetchTidyIntents, type Register } from '~/core/api/speech/voiceInput';
import { serverSession } from '~/core/model/ids';
import { serverOf } from '~/core/net/routing/threadServers';
import { sharedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';
import { validEntries } from '~/lib/data/fields';
import { createStore, storedStore, useStore } from '~/lib/store';

/** The register of a message that is only cleaned up. */
export const plainRegister = 'plain';

/** The tones that messages of one chat can be rewritten in. */
export interface ChatRegisters {
  /** The chosen one comes first. */
  intents: Register[];
  /** The register to use; empty when that is the default. */
  last: string;
  /** The server drafts replies in this chat. */
  draft: boolean;
}

const noRegisters: ChatRegisters = { intents: [], last: '', draft: false };

const loaded = createStore<ReadonlyMap<string, ChatRegisters>>(new Map());
const chosen = storedStore('mivora.tidy.chosen', validEntries(v.string()), {});

const offers = (intents: Register[], key?: string): key is string => intents.some((intent) => intent.key === key);

const withFirst = ({ intents, draft }: ChatRegisters, key: string, plain: string): ChatRegisters => ({
  intents: [...intents.filter((intent) => intent.key === key), ...intents.filter((intent) => intent.key !== key)],
  last: key === plain ? '' : key,
  draft,
});

const keep = (session: string, registers: ChatRegisters) => loaded.set((all) => new Map(all).set(session, registers));

const loadRegisters = sharedByKey(async (session) => {
  const { intents, default: usual, last, draft } = await fetchTidyIntents(serverSession(session), serverOf(session));
  if (!intents.length) return;
  const plain = usual || intents[0]?.key || '';
  const registers = { intents, last: offers(intents, last) && last !== plain ? last : '', draft };
  const choice = chosen.get()[session];
  keep(session, offers(intents, choice) ? withFirst(registers, choice, plain) : registers);
});

function moveFirst(session: string, register: string): void {
  const registers = loaded.get().get(session);
  if (registers) keep(session, withFirst(registers, register, plainRegister));
}

/** The user has picked a register for a chat. This device remembers it until a message is sent with one. */
export function chooseRegister(session: string | undefined, register: string): void {
  if (!session || !register) return;
  chosen.set((all) => ({ ...all, [session]: register }));
  moveFirst(session, register);
}

/** A message was sent tidied in a register: the server remembers that for the chat. */
export function noteTidySent(session: string | undefined, register: string): void {
  if (!session || !register) return;
  if (serverSession(session)) reportTidySent(session, register).catch(() => {});
  chosen.set(({ [session]: _sent, ...others }) => others);
  moveFirst(session, register);
}

/** A chat's registers, loaded on first use. There are none while off, without a chat, or until they are known. */
export function useTidyIntents(on: boolean, session = ''): ChatRegisters {
  const registers = useStore(loaded, (all) => all.get(session));
  useLoad(on && session && !registers ? session : null, () => loadRegisters(session));
  return (on && registers) || noRegisters;
}
