/*
 * Shows a path from a conversation as plain words until a lookup for the session returns an entry
 * for it. An entry of kind `doc` then becomes a router link to its page, and any other entry a
 * `FileLink` that opens it through `openSessionPath`. Without an entry, a document name goes to
 * `DocPathLink`, which links by the name alone if the session cannot look paths up.
 */
import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useContext } from 'react';
import { Link } from 'react-router';
import type { PathEntry } from '~/core/api/files/files';
import { usePageServer } from '~/core/net/pageServer';
import { documentPage, openSessionPath, useOpening } from '~/files/chips/openSessionPath';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { useTranslate } from '~/i18n/runtime';
import { dotted, showDirectionMarks } from '~/lib/text';
import { DocFolderContext } from './contexts';
import { useCanLookUp, usePathLookup } from './pathLookup';
import { isDocumentName, resolveDocPath } from './pathWords';

/** A document by its name alone, for conversations whose server cannot say which words are files. */
function DocPathLink({ raw, children }: { raw: string; children: ReactNode }) {
  const session = useContext(SessionIdContext);
  const canLookUp = useCanLookUp(session);
  const path = resolveDocPath(raw, useContext(DocFolderContext));
  const server = usePageServer();
  // Where lookups work, a missing entry leaves the words plain, since a link made from the name
  // alone could lead nowhere. The hooks stay above this return, as React needs the same ones in
  // each render.
  if (canLookUp || !path) return children;
  return (
    <Link className="msg-link doc-link" to={documentPage(path, server)}>
      {children}
    </Link>
  );
}

function FileLink({ entry, words }: { entry: PathEntry; words: string }) {
  const t = useTranslate();
  const session = useContext(SessionIdContext);
  const [state, open, why] = useOpening((followed) => openSessionPath(session, entry, followed));

  const press = (event: SyntheticEvent) => {
    // This also keeps the space bar from scrolling the page, and the next line keeps the press
    // from handlers on the elements around the link.
    event.preventDefault();
    event.stopPropagation();
    open();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Browsers turn Enter and Space into clicks for a real button, but not for a span with that
    // role.
    if (event.key === 'Enter' || event.key === ' ') press(event);
  };
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a button would not wrap with the words around it */}
      <span
        role="button"
        tabIndex={0}
        className={`msg-link path-link ${state === 'idle' ? '' : state}`.trim()}
        data-kind={entry.kind}
        data-testid="path-link"
        title={showDirectionMarks(entry.path)}
        aria-busy={state === 'opening' || undefined}
        onClick={press}
        onKeyDown={onKeyDown}
      >
        {words}
      </span>
      {state === 'failed' && (
        <small className="path-failure" role="alert">
          {' '}
          ({dotted(t('thread.fileOpenFailed'), why)})
        </small>
      )}
    </>
  );
}

interface PathLinkProps {
  /** The path as it was written. */
  path: string;
  /** The link's label, if that is not the path. */
  text?: string;
}

/** A word that may name a file. It becomes a link once the conversation's server knows the file. */
export function PathLink({ path, text }: PathLinkProps) {
  const session = useContext(SessionIdContext);
  const entry = usePathLookup(session, path);
  const server = usePageServer();
  const words = showDirectionMarks(text ?? path);
  if (entry?.kind === 'doc') {
    return (
      <Link
        className="msg-link doc-link path-link"
        to={documentPage(entry.path, server)}
        title={showDirectionMarks(entry.path)}
        data-kind="doc"
        data-testid="path-link"
      >
        {words}
      </Link>
    );
  }
  if (entry) return <FileLink entry={entry} words={words} />;
  // A label of its own hides the path, so the path moves to the title: "the plan" for
  // `docs/plan.md` shows the label and reveals the path on hover.
  const plain =
    text === undefined ? (
      words
    ) : (
      <span className="msg-path" title={showDirectionMarks(path)}>
        {words}
      </span>
    );
  // The test is on the path, not on the label, so "the plan" can still become a document link.
  return isDocumentName(path) ? <DocPathLink raw={path}>{plain}</DocPathLink> : plain;
}
