import { AudioLines, ListTodo, NotebookPen, Reply, Send } from 'lucide-react';
import { type RefObject, useContext } from 'react';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { playSong } from '~/core/api/media/music';
import { captureNoteFromThread, captureTodoForThread } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { isPhoneSession } from '~/core/model/ids';
import { messageText } from '~/core/model/messages';
import { type HandOffTarget, handOffTargets, handOffTo } from '~/core/native/handOff';
import { usePageServer } from '~/core/net/pageServer';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import type { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { useLoad } from '~/lib/async/useLoad';
import { clip } from '~/lib/text';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';

const maxTitleLength = 100;

/** The first line of a reply, without the marks that it may begin with. */
function todoTitle(text: string): string {
  const [line = ''] = text.replace(/^[\s#>*-]+/, '').split('\n');
  return clip(line.trim(), maxTitleLength).replace(/\s+…$/, '…');
}

/** The short result of an action, shown beside the keys. */
export interface Ack {
  text: string;
  failed?: boolean;
}

interface ReplyMenuProps {
  anchor: RefObject<HTMLElement | null>;
  /** The reply's text. */
  text: string;
  onClose: () => void;
  onAck: (ack?: Ack) => void;
  /** The footer's: it outlives the menu. */
  begin: ReturnType<typeof useLateFailure>;
}

/** The less common actions on a reply. */
export function ReplyMenu({ anchor, text, onClose, onAck, begin }: ReplyMenuProps) {
  const t = useTranslate();
  const { id } = useMessage();
  const { message, session } = useRowItem();
  const { song, id: spoken } = message?.spoken ?? {};
  const actions = useContext(ThreadActionsContext);
  const targets = useLoad('handOffTargets', handOffTargets).data ?? [];

  const reply = () => {
    onClose();
    actions?.replyTo({ id, text, name: message?.sender?.name });
  };
  /** Runs an action and shows its result beside the reply's keys. What only plays has no name to tell of later. */
  const run = async (act: () => Promise<TextKey>, tried?: TextKey) => {
    onClose();
    onAck();
    const report = tried && begin(t(tried));
    try {
      onAck({ text: t(await act()) });
    } catch (error) {
      onAck({ text: errorText(error), failed: true });
      report?.failed(toError(error));
    }
  };
  const save = async (): Promise<TextKey> => {
    // As it was written: a note shows its lists and code.
    await captureNoteFromThread(message ? messageText(message) : text, session);
    return 'thread.savedAsNote';
  };
  const makeTodo = async (chat: string): Promise<TextKey> => {
    await captureTodoForThread(todoTitle(text), chat);
    return 'thread.madeTodo';
  };
  const server = usePageServer();
  const play = async (reply: number): Promise<TextKey> =>
    (await playSong(reply, session, server)).song?.when === 'after' ? 'thread.songAfter' : 'thread.songPlaying';
  const handOff = (target: HandOffTarget) => {
    onClose();
    // The phone itself says when the other app can't be opened.
    handOffTo(target, text).catch(() => {});
  };
  return (
    <PopoverMenu anchor={anchor} align="left" label={t('thread.moreReply')} onClose={onClose}>
      {actions?.canWrite && (
        <MenuItem data-testid="menu-reply" onClick={reply}>
          <Reply />
          {t('thread.reply.action')}
        </MenuItem>
      )}
      <MenuItem onClick={() => run(save, 'thread.saveAsNote')}>
        <NotebookPen />
        {t('thread.saveAsNote')}
      </MenuItem>
      {!isPhoneSession(session) && (
        <MenuItem onClick={() => run(() => makeTodo(session), 'thread.makeTodo')}>
          <ListTodo />
          {t('thread.makeTodo')}
        </MenuItem>
      )}
      {song && typeof spoken === 'number' && (
        <MenuItem data-testid="menu-song" onClick={() => run(() => play(spoken))}>
          <AudioLines />
          {song.title ? t('thread.playSong', { title: song.title }) : t('thread.playTheSong')}
        </MenuItem>
      )}
      {targets.map((target) => (
        <MenuItem key={target.id} onClick={() => handOff(target)}>
          <Send />
          {t('thread.sendTo', { name: target.label })}
        </MenuItem>
      ))}
    </PopoverMenu>
  );
}
