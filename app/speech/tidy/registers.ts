import { useEffect } from 'react';
import * as v from 'valibot';
import { reportTidySent } from '~/core/api/server/reports';
import { fetchTidyIntents, type Register } from '~/core/api/speech/voiceInput';
import { serverSession } from '~/core/sessions/ids';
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

interface TidyIntents extends ChatRegisters {
  default: string;
}

const noRegisters: ChatRegisters = { intents: [], last: '', draft: false };

const loaded = createStore<ReadonlyMap<string, ChatRegisters>>(new Map());
const asked = new Set<string>();
const chosen = storedStore('mivora.tidy.chosen', validEntries(v.string()), {});

const offers = (intents: Register[], key?: string): key is string => intents.some((intent) => intent.key === key);

/** Asks the server for a chat's registers. Never fails: without an answer there are none. */
async function loadTidyIntents(session?: string): Promise<TidyIntents> {
  const answer = await fetchTidyIntents(serverSession(session)).catch(() => undefined);
  if (!answer) return { ...noRegisters, default: '' };
  const { intents, last, draft } = answer;
  return { intents, default: answer.default || intents[0]?.key || '', last: offers(intents, last) ? last : '', draft };
}

const withFirst = ({ intents, draft }: ChatRegisters, key: string, plain: string): ChatRegisters => ({
  intents: [...intents.filter((intent) => intent.key === key), ...intents.filter((intent) => intent.key !== key)],
  last: key === plain ? '' : key,
  draft,
});

const keep = (session: string, registers: ChatRegisters) => loaded.set((all) => new Map(all).set(session, registers));

async function loadOnce(session: string): Promise<void> {
  if (asked.has(session)) return;
  asked.add(session);
  const { default: plain, intents, last, draft } = await loadTidyIntents(session);
  if (!intents.length) return void asked.delete(session);
  const registers = { intents, last: last === plain ? '' : last, draft };
  const choice = chosen.get()[session];
  keep(session, offers(intents, choice) ? withFirst(registers, choice, plain) : registers);
}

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
export function useTidyIntents(on: boolean, session: string | undefined): ChatRegisters {
  useEffect(() => {
    if (on && session) void loadOnce(session);
  }, [on, session]);
  return useStore(loaded, (all) => (on && session && all.get(session)) || noRegisters);
}
