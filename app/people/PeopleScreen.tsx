/*
 * Shows the contacts of one server, with a box to search them and a strip to change servers. The
 * query lives in local state and the chosen server in the address; together they drive
 * `useContactSearch`, whose answer fills the list, the page summary and the path of a picked
 * person. The address gets the query only when a server is chosen or a person is opened, not at
 * each letter.
 */
import { useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import type { Contact } from '~/core/api/people/contacts';
import { statusOf } from '~/core/model/apiError';
import { filled, withQuery } from '~/core/net/call';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { ServiceNote } from '~/shell/controls/servers/ServiceNote';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Section } from '~/shell/ui/rows/Section';
import { PeopleFoundList, useContactSearch } from './PeopleFoundList';
import { personPath } from './personPath';
import '~/shell/controls/listTools.css';

/** The contacts, with a search box. */
export function PeopleScreen() {
  const t = useTranslate();
  const navigate = useNavigate();
  const [params] = useSearchParams();
  // The address gives only the first value; from then on the box has its own.
  const [query, setQuery] = useState(params.get('q') ?? '');
  const page = usePageServer();
  const servers = useServersInUse();
  /** The key of the server whose contacts the user wants to see; empty for the one that provides them. */
  const chosen = params.get('server') ?? '';
  // Undefined when no server in use has the chosen key, and the search then goes to the one that
  // provides the contacts.
  const base = servers.find(({ base }) => serverKeyAt(base) === chosen)?.base;
  const search = useContactSearch(query, true, { server: base, debounceMs: 200 });
  // `server` is the one that gave the answer, and the page's own until there is one. `words` also
  // belong to the answer, not to the box, so the text for an empty list fits what was really
  // searched for.
  const { found, words, server = page, error, reload } = search;
  const sought = query.trim();
  const names = listSummary(found?.map(({ name }) => name) ?? []);
  usePageContext({ label: t('nav.contacts'), summary: joinSummary(sought && `“${sought}”`, names) });

  /** Keeps the search in the address, so that Back and a reload return to it. */
  const showSearch = (of = chosen) =>
    navigate({ search: withQuery('', filled({ q: query, server: of })) }, { replace: true });

  const open = async ({ id, name }: Contact) => {
    // Must come before the move to the person: it replaces the current history entry, which at
    // this point is still the search. The other way round, it would replace the person's entry and
    // Back would not find the query.
    await showSearch();
    // The id goes with the server that answered, since another one may use the same number for
    // someone else.
    await navigate(personPath(id, server), { state: { name } });
  };
  // Choosing no particular server passes an empty string, because leaving out the argument would
  // keep the present choice. An error takes the place of the list, with a text of its own for a
  // 404.
  return (
    <div className="page">
      <header className="bar">
        <Nav current="people" name={t('people.title')} />
        <UserChip compact />
      </header>
      <main className="settings">
        <ServiceNote id="people" />
        <ServerStrip
          servers={servers}
          on={base ?? server}
          all={false}
          onChoose={(base) => void showSearch(base ? serverKeyAt(base) : '')}
        />
        <div className="room-filter">
          <input
            type="search"
            className="grow-box"
            value={query}
            placeholder={t('people.searchPlaceholder')}
            aria-label={t('people.searchBox')}
            autoComplete="off"
            spellCheck={false}
            onChange={(event) => setQuery(event.target.value)}
          />
          <DictateButton prompt={t('people.searchPlaceholder')} onHeard={setQuery} />
        </div>
        {error ? (
          <LoadState
            of={{ data: undefined, error, loading: false, reload }}
            errorText={statusOf(error) === 404 ? () => t('people.older') : undefined}
          />
        ) : (
          <Section>
            <ServerContext value={server}>
              <PeopleFoundList found={found} onPick={open} emptyText={words ? undefined : t('media.watchEmpty')} />
            </ServerContext>
          </Section>
        )}
      </main>
    </div>
  );
}
