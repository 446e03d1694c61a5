import { MessageCircle } from 'lucide-react';
import { type ReactNode, type Ref, useState } from 'react';
import { createPath, Link, useLocation } from 'react-router';
import { boxReady, failuresOf, useAttachStatus } from '~/composer/attach/arrivals';
import type { AttachStatus } from '~/composer/attach/attachTarget';
import { askAboutOrg } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { quoteOf, splitSharedFiles } from '~/core/model/sharedFiles';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { shortQuote } from '~/core/notices/lateNews';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { boxOf } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { handOver, sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { cut } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { Note } from '~/shell/ui/Note';
import { AskComposer, useAskDraft } from './AskComposer';
import { type NotePlace, noteBoxKey } from './noteQuestion';
import { useInPageField } from './useInPageField';
import './ask.css';

const shownChats = 3;
const maxTitleLength = 60;

/** Where a question went: into a chat, or into a terminal pane whose session is not known yet. */
interface Asked {
  session?: string;
  pane?: string;
}

/** Why `ask` has sent nothing, if the page shows that by itself for as long as it holds. */
export class ShownByPage extends Error {}

export interface AskAboutBarProps {
  draftKey: string;
  /** The title of the document or heading. */
  title?: string;
  /** The chats that are already about it. */
  chats?: { session: string; title: string }[];
  placeholder?: string;
  sendLabel?: string;
  /** Gets the target of the box, too: the part of the page that the words are about. */
  ask: (message: string, about?: ReplyTarget) => Promise<Asked>;
  /** Shown above the composer, such as the line that the question is about. */
  about?: ReactNode;
  /** Stays on the page after a question, and links to the chat. */
  stay?: boolean;
  /** The text that the page shows. Once an agent has changed it, nothing says any more that this is to come. */
  source?: string;
  inputRef?: Ref<HTMLTextAreaElement>;
  /** Returns true when the page has handled the words itself; nothing is sent then. */
  local?: (words: string) => boolean;
  /** The server that `ask` goes to and that holds the chats, if that is not the page's. */
  server?: string;
}

/**
 * The bar from which the user asks an agent about what a page shows, such as a document. It gives way while they type in
 * another field of the page.
 */
export function AskAboutBar(props: AskAboutBarProps) {
  const { draftKey, title, chats = [], placeholder, sendLabel, ask, about, stay, source, inputRef, local } = props;
  const page = usePageServer();
  const { server = page } = props;
  const t = useTranslate();
  const draft = useAskDraft(draftKey);
  const sendText = sendLabel ?? t('org.startChat');
  const follow = useFollow();
  const path = createPath(useLocation());
  const inDemo = useDemoMode();
  const [outcome, setOutcome] = useState<(AttachStatus & { session?: string }) | null>(null);
  const [sourceBefore, setSourceBefore] = useState(source);
  if (source !== sourceBefore) {
    setSourceBefore(source);
    if (!outcome?.failed) setOutcome(null);
  }
  const attachStatus = useAttachStatus(draftKey);
  const status = draft.isSending ? { text: t('org.openingSession') } : (attachStatus ?? outcome);

  const noteServerOf = (session: string) => rememberThreadServer(session, server);
  const showOutcome = ({ session, pane }: Asked, message: string, sentAt: number, followed: Followed) => {
    if (!session) return setOutcome({ text: pane ? t('org.sentTo', { pane }) : t('org.sentToHost') });
    noteServerOf(session);
    handOver(session, { text: message, sentAt, begins: true });
    if (stay) return setOutcome({ text: t('doc.sent'), session });
    followed.goTo({
      path: threadPath(session),
      state: { title: cut([title, quoteOf(message)].filter(Boolean).join(': '), maxTitleLength) },
      offer: t('newChat.ready', { words: shortQuote(message) }),
    });
  };
  const send = async () => {
    const followed = follow(draft.message());
    const tellIfLeft = (message: string, why: string) => {
      const text = stay
        ? t('common.labelled', { label: sendText, value: why })
        : t('newChat.couldNotStart', { words: shortQuote(message), why });
      followed.tellIfLeft({ text, failed: true, path });
    };
    if (!(await boxReady(draftKey))) {
      const [why] = failuresOf(draftKey);
      if (why) tellIfLeft(draft.message(), why);
      return;
    }
    const message = draft.message();
    setOutcome(null);
    if (local?.(splitSharedFiles(message).words)) return draft.sent(message);
    const sentAt = nowSeconds();
    const replyTo = boxOf(draftKey).target() ?? undefined;
    try {
      const asked = await sendAside(draftKey, { text: message, replyTo }, () => ask(message, replyTo));
      showOutcome(asked, message, sentAt, followed);
    } catch (error) {
      if (!(error instanceof ShownByPage)) setOutcome({ text: errorText(error), failed: true });
      tellIfLeft(message, errorText(error));
    }
  };

  return (
    <div className="ask-about" hidden={useInPageField() || inDemo}>
      {chats.length > 0 && (
        <nav className="pills" aria-label={t('org.chatsAbout')}>
          {chats.slice(0, shownChats).map((chat) => (
            <Link
              key={chat.session}
              className="pill"
              to={threadPath(chat.session)}
              state={{ title: chat.title }}
              onClick={() => noteServerOf(chat.session)}
            >
              <MessageCircle size="1.1em" aria-hidden /> <span>{chat.title}</span>
            </Link>
          ))}
        </nav>
      )}
      {status && (
        <Note failed={status.failed}>
          {status.text}{' '}
          {status === outcome && outcome?.session && (
            <Link className="link" to={threadPath(outcome.session)} state={{ title }}>
              {t('doc.openChat')}
            </Link>
          )}
        </Note>
      )}
      {about}
      <AskComposer
        draft={draft}
        placeholder={placeholder ?? t('org.askPlaceholder')}
        sendLabel={sendText}
        inputRef={inputRef}
        server={server}
        onSend={send}
      />
    </div>
  );
}

interface NoteAskBarProps extends Pick<AskAboutBarProps, 'title' | 'chats'> {
  /** The server that has the note. */
  server: string;
  /** The heading that shows, or the whole file. */
  place: NotePlace;
  /** Finds where that stands by now. */
  findPlace: () => Promise<NotePlace>;
}

/** The ask bar under a heading of a note. Each heading has its own draft. */
export const NoteAskBar = ({ place, findPlace, server, title, chats }: NoteAskBarProps) => (
  <AskAboutBar
    draftKey={noteBoxKey(server, place)}
    title={title}
    chats={chats}
    server={server}
    ask={async (message) => {
      const { path, at } = await findPlace();
      return askAboutOrg(path, at, message, { server });
    }}
  />
);
