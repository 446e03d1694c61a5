/*
 * Lays out the hits of one answer in sections, leaving out those that have nothing to show. One
 * context with the search terms, the time and the open handler is built at the top and handed down
 * to every row. Messages come either as one flat list or grouped by thread, and both ways end in
 * the same list component. The caller's children stand inside the messages section, so they appear
 * only when that section does.
 */
import type { ReactNode } from 'react';
import { usePageNow } from '~/core/net/pageServer';
import type { MessageHit } from '~/core/search/searchAnswer';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import { DocHitRow, type HitContext, HitGroupHead, MemoryHitRow, MessageHitRow, ThreadHitRow } from './hitRows';
import { docHitKey, groupHitsByThread, messageHitKey, type ShownHits } from './shownHits';

/**
 * The label is the section's accessible name and equals the visible heading unless one is given,
 * as the memory section does.
 */
const HitSection = ({ title, label = title, children }: { title: string; label?: string; children: ReactNode }) => (
  <section className="hit-section" aria-label={label}>
    <h2>{title}</h2>
    {children}
  </section>
);

function MessageHits({ hits, context, grouped }: { hits: MessageHit[]; context: HitContext; grouped?: boolean }) {
  return (
    <ul>
      {hits.map((hit) => (
        <MessageHitRow key={messageHitKey(hit)} hit={hit} context={context} grouped={grouped} />
      ))}
    </ul>
  );
}

function HitGroup({ hits, context }: { hits: MessageHit[]; context: HitContext }) {
  // The head of the group is drawn from its first hit, so the hits passed in must belong to one
  // thread. An empty group gets no head.
  const [first] = hits;
  return (
    <div className="hit-group">
      {first && <HitGroupHead hit={first} context={context} count={hits.length} />}
      <MessageHits hits={hits} context={context} grouped />
    </div>
  );
}

interface HitSectionsProps {
  hits: ShownHits;
  terms: string[];
  byThread: boolean;
  onOpen: () => void;
  /** Stands at the end of the messages. */
  children?: ReactNode;
}

/** The hits of an answer: threads, messages, documents and what the agents remember. */
export function HitSections({ hits, terms, byThread, onOpen, children }: HitSectionsProps) {
  const t = useTranslate();
  // The factor of 1,000 turns seconds into milliseconds, so the row components must read `now` in
  // that unit.
  const context = { terms, now: usePageNow(60) * 1_000, onOpen };
  // `hasMore` keeps the messages section in place even when no message is left to show, since the
  // children at its end may hold the means to load more. Memory likewise shows for an error alone,
  // without items.
  const { threads, messages, docs, memory, hasMore } = hits;
  return (
    <>
      {threads.length > 0 && (
        <HitSection title={t('search.threads')}>
          <ul>
            {threads.map((hit) => (
              <ThreadHitRow key={hit.session} hit={hit} context={context} />
            ))}
          </ul>
        </HitSection>
      )}
      {(messages.length > 0 || hasMore) && (
        <HitSection title={t('search.messages')}>
          {byThread ? (
            groupHitsByThread(messages).map((group) => (
              <HitGroup key={group[0]?.session} hits={group} context={context} />
            ))
          ) : (
            <MessageHits hits={messages} context={context} />
          )}
          {children}
        </HitSection>
      )}
      {docs.length > 0 && (
        <HitSection title={t('search.docs')}>
          <ul>
            {docs.map((hit) => (
              <DocHitRow key={docHitKey(hit)} hit={hit} context={context} />
            ))}
          </ul>
        </HitSection>
      )}
      {memory && (memory.items.length > 0 || memory.error) && (
        <HitSection title={t('search.fromMemory')} label={t('search.memory')}>
          {memory.error && <Note failed>{memory.error}</Note>}
          <ul>
            {memory.items.map((hit) => (
              <MemoryHitRow key={`${hit.server?.base}|${hit.id ?? hit.text}`} hit={hit} context={context} />
            ))}
          </ul>
        </HitSection>
      )}
    </>
  );
}
