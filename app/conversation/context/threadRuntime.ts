import { createContext, type RefObject, useContext } from 'react';
import type { CommandSource } from '~/composer/complete/completion';
import type { Composer } from '~/composer/useComposer';
import type { SendKeyState } from '~/composer/useSendKey';
import type { VoiceLink } from '~/conversation/voice/input/voiceLink';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { closeTalkDock } from '~/speech/player/playerSlots';

/** What kind of conversation a view shows, and so what its composer offers. Everything is optional. */
export interface ViewOptions {
  /** No composer and no reply targets. */
  readOnly?: boolean;
  /** Nothing can be sent yet, but the box can be used. */
  disabled?: boolean;
  /** The send key works with an empty box. */
  sendEmpty?: boolean;
  /** The view is in the talk dock: it sets no classes on the document. */
  docked?: boolean;
  placeholder?: string;
  /** Whose slash commands the box offers. Also turns on the hint for shell commands. */
  slashFor?: CommandSource;
  /** Why nothing can be attached here. */
  attachBlocked?: string;
  /** The server that holds an attached file, where that can be another one than the page's. */
  fileServer?: (path: string) => string;
  /** The other person's name in a chat with people. Turns on tidying and reply drafts. */
  toPerson?: string;
  /** The route of the new-chat screen. Turns on the send key's hold and the new-chat phrase. */
  newChatTo?: string;
  /** The thread that a shared text selection links to. */
  shareFrom?: { session: string; title: string };
  /** A request to start listening. It is acted on once per tab. */
  start?: ListenRequest;
  /** Words from another screen. They are placed in the box once for each `at`, as if dictated. */
  carry?: { text: string; at: number };
  /** Offers to hand the words to the phone's other assistants. */
  handOffAlways?: boolean;
  /** Takes the words that were just dictated to a new chat. */
  onNewChatInstead?: (text: string) => void;
}

/** Closes a thread that is docked over this one's page: it hides the text box here, and would get the words. */
export function uncoverBox({ docked }: Pick<ViewOptions, 'docked'>): void {
  if (!docked) closeTalkDock();
}

/**
 * What a thread view shares with everything inside it. It is fed from outside and holds no messages, so it keeps its
 * identity while a reply streams.
 */
export interface ThreadRuntime {
  options: ViewOptions;
  composer: Composer;
  /** The element that scrolls. */
  viewport: RefObject<HTMLElement | null>;
  /** The text being read aloud, by which the view finds the spoken sentence. */
  liveText: RefObject<HTMLDivElement | null>;
  voice: VoiceLink;
  isRunning: boolean;
  /** A question or a permission waits for the user. */
  asking: boolean;
  /** Sends what is in the composer. */
  send: () => void;
  /** The same for a press of the Send key, or of its shortcut. */
  sendKey: SendKeyState;
  /** Stops the agent. */
  cancel: () => void;
}

export const ThreadRuntimeContext = createContext<ThreadRuntime | null>(null);

export function useThreadRuntime(): ThreadRuntime {
  const runtime = useContext(ThreadRuntimeContext);
  if (!runtime) throw new Error('This belongs inside a thread view.');
  return runtime;
}
