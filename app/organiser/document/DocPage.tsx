import { X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useRef } from 'react';
import { AskAboutBar } from '~/composer/ask/AskAboutBar';
import { DocFolderContext } from '~/conversation/text/contexts';
import { askAboutDoc, fetchDoc, fetchDocIfChanged } from '~/core/api/organiser/docs';
import { baseName } from '~/core/model/sharedFiles';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { linkedServer, serverKeyAt, useHeldServer } from '~/core/net/routing/byServer';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { showDirectionMarks } from '~/lib/text';
import { ListenKey, ReaderPage, useReader } from '~/organiser/reader/ReaderPage';
import type { BeginReading } from '~/organiser/reader/useListenAlong';
import { docPlaceKey, lineOf } from '~/organiser/reader/useReadingPlace';
import { usePageContext } from '~/shell/ask/pageInView';
import { Key } from '~/shell/ui/Key';
import { LastChange } from './LastChange';
import { MarkdownDoc } from './MarkdownDoc';
import { lineAfterEdit } from './markdownBlocks';
import { ParagraphMenu } from './ParagraphMenu';
import { lineAskedAbout, type Question, targetText, useQuestion } from './question';
import { hasSelection, useDocEdits } from './useDocEdits';
import './askedLine.css';

interface AskedLineProps extends Pick<Question, 'quote' | 'isBeingRead' | 'isRewrite' | 'isSending'> {
  menu: ReactNode;
  onClear: () => void;
}

/** What the words in the box will be about, or why nothing can be done with them yet. */
function aboutText({ quote, isBeingRead, isRewrite }: Pick<Question, 'quote' | 'isBeingRead' | 'isRewrite'>) {
  if (isRewrite) return quote === undefined ? 'doc.paragraphGone' : 'doc.rewriting';
  if (quote === undefined) return 'doc.aboutWhole';
  return isBeingRead ? 'doc.aboutReading' : 'doc.aboutChosen';
}

/** Says which part of the document the words in the box will be about, and has that part's menu. */
function AskedLine({ menu, onClear, ...question }: AskedLineProps) {
  const t = useTranslate();
  const { quote, isRewrite, isSending } = question;
  const text = aboutText(question);
  return (
    <div className="asked-line" data-testid="asked-line">
      <p role={text === 'doc.paragraphGone' ? 'alert' : undefined}>
        {t(text)} {quote !== undefined && <q>{quote}</q>}
      </p>
      {menu}
      {(quote !== undefined || isRewrite) && (
        <Key
          look="icon"
          aria-label={t('doc.aboutClear')}
          title={t('doc.aboutClear')}
          waits={isSending}
          onClick={onClear}
        >
          <X size="1em" aria-hidden />
        </Key>
      )}
    </div>
  );
}

/** The line of the block that was tapped; none for a tap on a link or key, or one that ends a selection. */
function tappedLine({ target }: MouseEvent): number | undefined {
  if (!(target instanceof Element) || target.closest('a, button, [role="button"]')) return undefined;
  const block = hasSelection() ? null : target.closest<HTMLElement>('[data-line]');
  return block ? lineOf(block) : undefined;
}

interface DocPageProps {
  path: string;
  /** The server that has the document, as the link names it; empty for the page's own. Key the page by both. */
  server: string;
}

function Doc({ path }: Pick<DocPageProps, 'path'>) {
  const t = useTranslate();
  const server = usePageServer();
  const doc = useLoad([path, serverKeyAt(server)], (signal) => fetchDoc(path, { signal, server }));
  const { text = '' } = doc.data ?? {};
  const beginReading: BeginReading = async (read, from) => {
    const latest = await fetchDoc(path, { server });
    doc.setData(latest);
    // If the chosen paragraph has changed, what stands there now will do.
    const line = from === undefined ? undefined : (lineAfterEdit(from, text, latest.text) ?? from);
    await read({ doc: path }, line);
  };
  const reader = useReader({ doc: path }, docPlaceKey(path), doc.data, beginReading, (line, textRead) =>
    lineAfterEdit(line, textRead, text),
  );
  const title = showDirectionMarks(doc.data?.title || baseName(path));
  const folder = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  usePageContext({ label: title, summary: () => reader.whereInView(path), folder, server });

  const draftKey = `(doc) ${serverKeyAt(server)} ${path}`;
  const { mark } = reader.follow;
  const question = useQuestion(draftKey, text, mark);
  const { paragraph, isRewrite } = question;
  const edits = useDocEdits(path, doc);
  const box = useRef<HTMLTextAreaElement>(null);
  /** The text of the document. An agent may have edited it since it was read here. */
  const readLater = () => fetchDocIfChanged(path, doc.data?.mtime ?? 0, { server }).then((later) => later.text || text);
  const ask = async (message: string, about?: ReplyTarget) => {
    if (about?.action) return edits.rewrite(targetText(about), message);
    const line = about?.id ? lineAskedAbout(about, await readLater().catch(() => text)) : undefined;
    return askAboutDoc(path, { text: message, line }, { server });
  };
  const choose = (event: MouseEvent) => {
    const tapped = tappedLine(event);
    if (tapped !== undefined) question.choose(tapped);
  };
  const menu = paragraph && (
    <ParagraphMenu
      paragraph={paragraph}
      waits={question.isSending}
      isChanging={edits.running !== undefined}
      onOpen={(opened) => question.turnTo(opened, isRewrite ? 'rewrite' : undefined)}
      onWrite={(opened, action) => {
        question.turnTo(opened, action);
        box.current?.focus();
      }}
      onChange={async (opened, change) => {
        if (await edits.change(change, opened)) question.leave(opened);
      }}
    />
  );

  return (
    <ReaderPage
      title={title}
      load={doc}
      reader={reader}
      listenKey={<ListenKey reader={reader} from={question.chosen} onStart={question.followVoice} />}
      askBar={
        <AskAboutBar
          draftKey={draftKey}
          title={title}
          chats={[]}
          ask={ask}
          stay={isRewrite}
          source={text}
          inputRef={box}
          placeholder={isRewrite ? t('doc.voicePrompt') : undefined}
          sendLabel={isRewrite ? t('doc.rewriting') : undefined}
          about={
            <>
              <LastChange edits={edits} title={title} canUndo={!question.isWriting && !question.isSending} />
              <AskedLine {...question} menu={menu} onClear={question.clear} />
            </>
          }
        />
      }
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: a shortcut; without it the question is about the line being read or the whole */}
      <article onClick={choose}>
        <DocFolderContext value={folder}>
          <MarkdownDoc src={text} mark={mark} chosen={question.chosen} />
        </DocFolderContext>
      </article>
    </ReaderPage>
  );
}

/** Shows a Markdown document of the server, reads it aloud, and lets the user ask an agent about it. */
export function DocPage({ path, server }: DocPageProps) {
  const page = usePageServer();
  const from = useHeldServer(linkedServer(server) || page);
  // A server that is no longer paired fails, instead of showing another one's document of that name.
  return (
    <ServerContext value={from}>
      <Doc path={path} />
    </ServerContext>
  );
}
