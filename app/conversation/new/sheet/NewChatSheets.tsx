/*
 * Chooses which sheet the new-chat screen shows and turns what is picked there into a change. The
 * link and speech branches wrap the pick so that the sheet closes first and the result is passed
 * on afterwards: a thread to the parent, a level to the form. The remaining two values share one
 * sheet and differ only in where it starts.
 */
import type { NewChatSetup } from '~/conversation/new/form/useNewChatForm';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { useSpeechDefault } from '~/core/speech/speechDefault';
import { useTranslate } from '~/i18n/runtime';
import { ThreadLinkSheet } from '~/sessions/sheets/ThreadLinkSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import { ChoicesSheet } from './ChoicesSheet';

/** "place" is the sheet of all choices with its Where fold open. */
export type NewChatSheet = 'choices' | 'place' | 'link' | 'speech';

interface NewChatSheetsProps {
  sheet: NewChatSheet;
  title: string;
  /** The server that is to hold the chat. */
  server: string;
  setup: NewChatSetup;
  onPickThread: (thread: PickEntry, insert: boolean) => void;
  onClose: () => void;
}

/** The open sheet of the new-chat screen. */
export function NewChatSheets({ sheet, title, server, setup, onPickThread, onClose }: NewChatSheetsProps) {
  const t = useTranslate();
  const serverLevel = useSpeechDefault(server);
  const { level } = setup.form;

  if (sheet === 'link') {
    const send = { way: t('newChat.sendWordsWay'), title: t('newChat.sendWordsTitle') };
    const pick = (thread: PickEntry | 'new', insert: boolean) => {
      onClose();
      if (thread !== 'new') onPickThread(thread, insert);
    };
    const common = { title, server, onClose };
    return <ThreadLinkSheet {...common} session="" both send={send} onPick={pick} />;
  }
  if (sheet === 'speech') {
    const pick = (picked: string) => {
      onClose();
      // An empty level means that the chat follows the server's default. Picking the level that is
      // already the default stores '' too: with a server default of 'normal', picking 'normal'
      // leaves no choice of its own.
      setup.change({ level: picked === 'default' || picked === serverLevel ? '' : picked });
    };
    const current = level || serverLevel || 'normal';
    return (
      <ThreadSpeechSheet
        title={title}
        server={server}
        current={current}
        own={level !== ''}
        onPick={pick}
        onClose={onClose}
      />
    );
  }
  return <ChoicesSheet setup={setup} startAtPlace={sheet === 'place'} onClose={onClose} />;
}
