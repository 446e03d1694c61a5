/*
 * Shows an Org file or one heading of it, with reading aloud, a bar for questions and, where the
 * file is editable, keys that change the heading. `NotePage` settles which server applies and
 * provides it through context; `NoteReader` loads the note from there and derives the title,
 * heading and keys from the loaded text. State changes go straight to `useHeadingChanges`, while
 * the other keys set `ask`, which opens a sheet. A single `action` carries the result of every
 * change, shown on the page while no sheet is asked for and otherwise in the sheet.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { NoteAskBar } from '~/composer/ask/AskAboutBar';
import { isOver } from '~/core/model/apiError';
import { baseName } from '~/core/model/sharedFiles';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { linkedServer, useHeldServer } from '~/core/net/routing/byServer';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import type { Action } from '~/lib/async/useAction';
import { useReadOnReturn } from '~/lib/async/useReadOnReturn';
import { showDirectionMarks } from '~/lib/text';
import { shownTitle } from '~/organiser/agenda/orgLists';
import { ListenKey, ReaderPage, useReader } from '~/organiser/reader/ReaderPage';
import { notePlaceKey } from '~/organiser/reader/useReadingPlace';
import { joinSummary, usePageContext } from '~/shell/ask/pageInView';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { WaitingContext } from '~/shell/ui/Button';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Note } from '~/shell/ui/Note';
import { type NoteAsk, NoteKeys } from './NoteKeys';
import { readHeading } from './noteHeading';
import { OrgText } from './OrgText';
import { allOrgStates, orgStatesFor, useOrgConfig } from './orgConfig';
import { useHeadingChanges } from './useHeadingChanges';
import { useNote } from './useNote';

interface NotePageProps {
  path: string;
  /** The heading's line; 0 for the whole file. */
  at: number;
  /** The server that has the note, as the link names it; empty for the one that provides the notes. */
  server: string;
}

const LazyNoteSheet = lazyPart(async () => (await import('./NoteSheet')).NoteSheet);

/** How a change went. If somebody else has changed or moved the heading meanwhile, it leads back to the lists. */
function Outcome({ of }: { of: Pick<Action, 'error' | 'note'> }) {
  const t = useTranslate();
  if (!isOver(of.error)) return <ActionNote of={of} />;
  return (
    <Note failed>
      {t('org.noteChanged')}{' '}
      <Link className="link" to="/organiser">
        {t('org.backToList')}
      </Link>
    </Note>
  );
}

/**
 * Separate from `NotePage` because `usePageServer` can only see a context that is provided further
 * up the tree.
 */
function NoteReader({ path, at }: Omit<NotePageProps, 'server'>) {
  const t = useTranslate();
  const server = usePageServer();
  const note = useNote(path, at, server);
  // Rereading on return is enabled only once there is a note to refresh.
  useReadOnReturn(note.refresh, note.data !== undefined);
  const config = useOrgConfig(server);
  /** The place that is read aloud: the heading may have moved since the page was opened. */
  const [readAt, setReadAt] = useState({ path, at });
  // The heading is located afresh before each reading, and `readAt` follows only after `read` has
  // finished. The key for the reading place keeps the `path` and `at` of the page, so it stays the
  // same when the heading moves.
  const reader = useReader(readAt, notePlaceKey(path, at), note.data, async (read) => {
    const place = await note.findPlace();
    await read(place);
    setReadAt(place);
  });
  const { text = '', chats = [] } = note.data ?? {};
  // A note without a title, or with an empty one, goes by its file's name.
  const title = showDirectionMarks(shownTitle({ title: note.data?.title || baseName(path) }));
  // Drops a leading `roam/` and a trailing `.org`: `roam/boats.org` becomes `boats`.
  const where = path.replace(/^roam\/|\.org$/g, '');
  const summary = () => joinSummary(title, reader.whereInView(where, at || 1));
  usePageContext({ label: t('org.organiser'), summary, server });

  // A whole file has no heading of its own to change, even if its path is editable. Without a
  // `heading`, the keys, the date links and the sheet all stay away.
  const isEditable = at > 0 && config.editable.has(path);
  const heading = isEditable ? readHeading(text, note.data?.title ?? '', allOrgStates(config)) : undefined;
  const changes = useHeadingChanges({ path, at }, heading, config, note.reload);
  const { action } = changes;
  const [ask, setAsk] = useState<NoteAsk>();
  // The note of an earlier change is reset first, so that it does not show again when the sheet
  // closes.
  const openSheet = (what: NoteAsk) => {
    action.setNote();
    setAsk(what);
  };
  const { open, done } = orgStatesFor(config, path);
  // A heading cannot move to the file it is in. If no other target is left, `canMove` is false and
  // the key for moving is not shown.
  const places = config.refileTargets.filter((target) => target.path !== path);
  return (
    <ReaderPage
      section="organiser"
      title={title}
      load={note}
      reader={reader}
      listenKey={<ListenKey reader={reader} />}
      askBar={
        <NoteAskBar place={{ path, at }} findPlace={note.findPlace} server={server} title={title} chats={chats} />
      }
      failure={isOver(note.error) && <Outcome of={{ error: note.error, note: undefined }} />}
      outcome={!ask && <Outcome of={action} />}
    >
      {/* Until the text shows what a change has made of it, the keys would change something else. */}
      <WaitingContext value={action.busy || note.loading || note.error !== undefined}>
        <SortedKeys order={heading ? [...open, ...done].join(' ') : ''}>
          {heading && (
            <NoteKeys
              heading={heading}
              path={path}
              config={config}
              canMove={places.length > 0}
              onState={changes.setState}
              onAsk={openSheet}
            />
          )}
        </SortedKeys>
        <OrgText text={text} mark={reader.follow.mark} onDate={heading && openSheet} />
      </WaitingContext>
      {heading && ask && (
        <LazyNoteSheet
          ask={ask}
          heading={heading}
          places={places}
          changes={changes}
          outcome={action.error && <Outcome of={action} />}
          onClose={() => setAsk(undefined)}
        />
      )}
    </ReaderPage>
  );
}

/** Shows an Org file, or a heading of it. Key the page by all of its props. */
export function NotePage({ server, ...note }: NotePageProps) {
  // A server named by the link goes first; the one that serves `/org` is the fallback.
  const from = useHeldServer(linkedServer(server) || serviceServer('/org'));
  return (
    <ServerContext value={from}>
      <NoteReader {...note} />
    </ServerContext>
  );
}
