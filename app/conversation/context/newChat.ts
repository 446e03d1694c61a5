import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { focusComposer } from '~/composer/composerBox';
import type { Composer } from '~/composer/useComposer';
import type { NewChatEntry } from '~/conversation/new/entry';
import { haveSameWords, isPendingFile, joinSharedFiles, splitSharedFiles } from '~/core/model/sharedFiles';
import { linkedServer } from '~/core/net/routing/byServer';
import { boxOf, joinMessages } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { collapseSpaces } from '~/lib/text';

declare global {
  interface Window {
    /** When the send key of the phone's keyboard was last pressed, in ms. Set by the phone shell. */
    __mivoraImeSend?: number;
  }
}

type Carried = NonNullable<NewChatEntry['brought']>;

/** The navigation state with which a thread opens the new-chat screen. */
export interface NewChatHandOver {
  brought?: Carried;
  /** Set when the user asked for the new chat by voice. */
  start?: ListenRequest;
}

const keyboardSendMs = 2_000;
const repeatWindowMs = 4_000;

const phrase = /^(start |open )?(a )?new (chat|thread|conversation)( please)?$/;

/** Whether a message only asks for a new chat, as "Start a new chat, please." does. */
export const isNewChatPhrase = (text: string) => phrase.test(collapseSpaces(text.toLowerCase().replace(/[.,!?]/g, '')));

/** The last phrase that opened a new chat. It is read by the next view, on the new-chat screen. */
let lastPhrase = { at: 0, byKeyboard: false };

function notePhrase(): NewChatHandOver {
  const at = Date.now();
  lastPhrase = { at, byKeyboard: at - (window.__mivoraImeSend ?? 0) < keyboardSendMs };
  return lastPhrase.byKeyboard ? {} : { start: { kind: 'assist', at } };
}

/** A phone's keyboard may commit the phrase once more into the next box that it finds. This removes it there. */
function dropRepeatedPhrase({ text }: Composer): (() => void) | undefined {
  const { at, byKeyboard } = lastPhrase;
  const isRecent = () => Date.now() - at < repeatWindowMs;
  if (!isRecent()) return undefined;
  const drop = () => {
    if (isRecent() && isNewChatPhrase(text.get())) text.set('');
  };
  drop();
  const frame = byKeyboard ? requestAnimationFrame(() => focusComposer()) : 0;
  const unsubscribe = text.subscribe(drop);
  return () => {
    cancelAnimationFrame(frame);
    unsubscribe();
  };
}

/** Moves the box's content into the new-chat draft. */
export function carryWords(draftKey: string, server?: string): NewChatHandOver {
  const [box, into] = [boxOf(draftKey), boxOf(newChatDraftKey)];
  const { text, replyTo } = box.message();
  if (!text.trim()) return {};
  const aside = into.makeRoom(server);
  const before = into.text();
  into.put({ text });
  box.take();
  return { brought: { from: draftKey, text, replyTo, before, aside } };
}

/** Gives carried words back to their thread, unless the user has edited them in the new chat. */
export function giveBackCarried({ from, text, replyTo, before, aside }: Carried): void {
  const box = boxOf(newChatDraftKey);
  const present = splitSharedFiles(box.text());
  const carried = splitSharedFiles(joinMessages(before, text));
  // Files that were pending may have arrived meanwhile, or were refused.
  const isKept = (file: string) => isPendingFile(file) || present.files.includes(file);
  const isSame = present.files.length <= carried.files.length && carried.files.every(isKept);
  if (!isSame || !haveSameWords(box.text(), joinMessages(before, text))) return;
  const own = splitSharedFiles(before);
  const files = present.files.splice(own.files.length);
  boxOf(from).put({ text: joinSharedFiles(splitSharedFiles(text).words, files), replyTo });
  box.take();
  box.write(own.words, present.files);
  if (aside !== undefined) box.show(aside);
}

/** Opens the new-chat screen at `route`, taking along what is in the box. */
export function useNewChat(composer: Composer, route: string | undefined) {
  const navigate = useNavigate();
  useEffect(() => dropRepeatedPhrase(composer), [composer]);

  const open = (extra: NewChatHandOver) => {
    if (!route) return;
    const server = linkedServer(new URLSearchParams(route.split('?')[1]).get('server')) || undefined;
    const state = { ...carryWords(composer.draftKey, server), ...extra };
    void navigate(route, { state: state.brought || state.start ? state : undefined });
  };
  return { open: () => open({}), openByPhrase: () => open(notePhrase()) };
}
