import { X } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import { AskAboutBar } from '~/composer/ask/AskAboutBar';
import { DocFolderContext } from '~/conversation/text/contexts';
import { askAboutDoc, fetchDoc, fetchDocIfChanged } from '~/core/api/organiser/docs';
import { linkedServer, serverKeyAt, useHeldServer } from '~/core/net/routing/byServer';
import { ServerContext, usePageServer } from '~/core/pairing/pageServer';
import { boxOf } from '~/core/sessions/drafts/box';
import { pendingSends } from '~/core/thread/sends';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import { showDirectionMarks } from '~/lib/text';
import { ListenKey, ReaderPage, useReader } from '~/organiser/reader/ReaderPage';
import { docPlaceKey, lineOf } from '~/organiser/reader/useReadingPlace';
import { usePageContext } from '~/shell/ask/pageInView';
import { Key } from '~/shell/ui/Key';
import { MarkdownDoc } from './MarkdownDoc';
import { documentTexts, lineInLater, markdownBlocks } from './markdownBlocks';
import './askedLine.css';

/** The text of each paragraph, heading and list item, by its first line. */
const quotesOf = (text: string) =>
  new Map(documentTexts(markdownBlocks(text)).map((block) => [block.line, block.text.replace(/[*`]/g, '')]));

/** Whether a question is being written or sent. */
function useIsAsking(draftKey: string): boolean {
  const isWriting = useStore(boxOf(draftKey).textStore, Boolean);
  const isSending = useStore(pendingSends(draftKey), (sends) => sends.length > 0);
  return isWriting || isSending;
}

interface AskedLineProps {
  /** The whole document. */
  text: string;
  line: number | undefined;
  isBeingRead: boolean;
  onClear: () => void;
}

/** Says which part of the document a question will be about. */
function AskedLine({ text, line, isBeingRead, onClear }: AskedLineProps) {
  const t = useTranslate();
  const quotes = quotesOf(text);
  const aboutLine = isBeingRead ? 'doc.aboutReading' : 'doc.aboutChosen';
  return (
    <div className="asked-line" data-testid="asked-line">
      <p>
        {t(line === undefined ? 'doc.aboutWhole' : aboutLine)} {line !== undefined && <q>{quotes.get(line)}</q>}
      </p>
      {line !== undefined && (
        <Key look="icon" aria-label={t('doc.aboutClear')} title={t('doc.aboutClear')} onClick={onClear}>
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
  const at = usePageServer();
  const doc = useLoad([path, serverKeyAt(at)], (signal) => fetchDoc(path, { signal, at }));
  const reader = useReader({ doc: path }, docPlaceKey(path), doc.data);
  const { text = '' } = doc.data ?? {};
  const title = showDirectionMarks(doc.data?.title || baseName(path));
  const folder = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  usePageContext({ label: title, summary: path, folder, server: at });

  /** A tapped line; "whole" once the user has declined the line that is being read. */
  const [choice, setChoice] = useState<number | 'whole'>();
  const chosen = typeof choice === 'number' ? choice : undefined;
  const { mark } = reader.follow;
  const draftKey = `(doc) ${serverKeyAt(at)} ${path}`;
  const isAsking = useIsAsking(draftKey);
  /** The voice goes on while the user writes, but the question is about what it was reading as they began. */
  const [markThen, setMarkThen] = useState(mark);
  if (markThen !== mark && !isAsking) setMarkThen(mark);
  const heard = markThen ?? mark;
  const line = choice === undefined ? (heard ?? undefined) : chosen;
  /** An agent may have edited the document since it was read here. */
  const findLine = async () => {
    if (line === undefined) return undefined;
    const later = await fetchDocIfChanged(path, doc.data?.mtime ?? 0, { at });
    return lineInLater(line, text, later.text);
  };
  const choose = (event: MouseEvent) => {
    const tapped = tappedLine(event);
    if (tapped !== undefined) setChoice(tapped === chosen ? undefined : tapped);
  };

  return (
    <ReaderPage
      title={title}
      load={doc}
      reader={reader}
      listenKey={<ListenKey reader={reader} from={chosen} onStart={() => isAsking || setChoice(undefined)} />}
      askBar={
        <AskAboutBar
          draftKey={draftKey}
          title={title}
          chats={[]}
          ask={async (message) =>
            askAboutDoc(path, { text: message, line: await findLine().catch(() => line) }, { at })
          }
          about={
            <AskedLine
              text={text}
              line={line}
              isBeingRead={chosen === undefined && line === mark}
              onClear={() => setChoice(heard === null ? undefined : 'whole')}
            />
          }
        />
      }
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: a shortcut; without it the question is about the line being read or the whole */}
      <article onClick={choose}>
        <DocFolderContext value={folder}>
          <MarkdownDoc src={text} mark={mark} chosen={chosen} />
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
