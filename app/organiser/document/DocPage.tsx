import { X } from 'lucide-react';
import type { MouseEvent } from 'react';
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
import { docPlaceKey, lineOf } from '~/organiser/reader/useReadingPlace';
import { usePageContext } from '~/shell/ask/pageInView';
import { Key } from '~/shell/ui/Key';
import { MarkdownDoc } from './MarkdownDoc';
import { lineAskedAbout, type Question, useQuestion } from './question';
import './askedLine.css';

interface AskedLineProps extends Pick<Question, 'quote' | 'isBeingRead' | 'isSending'> {
  onClear: () => void;
}

/** Says which part of the document a question will be about. */
function AskedLine({ quote, isBeingRead, isSending, onClear }: AskedLineProps) {
  const t = useTranslate();
  const aboutLine = isBeingRead ? 'doc.aboutReading' : 'doc.aboutChosen';
  return (
    <div className="asked-line" data-testid="asked-line">
      <p>
        {t(quote === undefined ? 'doc.aboutWhole' : aboutLine)} {quote !== undefined && <q>{quote}</q>}
      </p>
      {quote !== undefined && (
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
  const block = getSelection()?.isCollapsed === false ? null : target.closest<HTMLElement>('[data-line]');
  return block ? lineOf(block) : undefined;
}

interface DocPageProps {
  path: string;
  /** The server that has the document, as the link names it; empty for the page's own. Key the page by both. */
  server: string;
}

function Doc({ path }: Pick<DocPageProps, 'path'>) {
  const server = usePageServer();
  const doc = useLoad([path, serverKeyAt(server)], (signal) => fetchDoc(path, { signal, server }));
  const reader = useReader({ doc: path }, docPlaceKey(path), doc.data);
  const { text = '' } = doc.data ?? {};
  const title = showDirectionMarks(doc.data?.title || baseName(path));
  const folder = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  usePageContext({ label: title, summary: path, folder, server });

  const draftKey = `(doc) ${serverKeyAt(server)} ${path}`;
  const { mark } = reader.follow;
  const question = useQuestion(draftKey, text, mark);
  /** The text of the document. An agent may have edited it since it was read here. */
  const readLater = () => fetchDocIfChanged(path, doc.data?.mtime ?? 0, { server }).then((later) => later.text || text);
  const ask = async (message: string, about?: ReplyTarget) => {
    const line = about?.id ? lineAskedAbout(about, await readLater().catch(() => text)) : undefined;
    return askAboutDoc(path, { text: message, line }, { server });
  };
  const choose = (event: MouseEvent) => {
    const tapped = tappedLine(event);
    if (tapped !== undefined) question.choose(tapped);
  };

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
          about={<AskedLine {...question} onClear={question.clear} />}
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
