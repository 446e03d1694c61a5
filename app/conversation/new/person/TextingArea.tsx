/*
 * Shows the search results until a person is chosen, then the ways to text that person, with all
 * state coming from `useTexting`.
 */
import { useTranslate } from '~/i18n/runtime';
import { PeopleFoundList } from '~/people/PeopleFoundList';
import { TextWaysList } from '~/people/TextWaysList';
import { textWayKey } from '~/people/textWays';
import { Note } from '~/shell/ui/Note';
import type { Texting } from './useTexting';

/** The people that the To field has found; once one is chosen, the ways to text them. */
export function TextingArea({
  texting: { person, search, choose, ways, waysError, reloadWays, way, pickWay },
}: {
  texting: Texting;
}) {
  const t = useTranslate();
  // A failed search shows its error in place of the results.
  if (!person) {
    return search.error ? <Note failed>{search.error}</Note> : <PeopleFoundList found={search.found} onPick={choose} />;
  }
  // The choice goes back as a key, which `useTexting` looks up among the current ways.
  return (
    <section className="new-text-ways" data-testid="new-text-ways">
      <h2>{t('people.textOn', { name: person.name })}</h2>
      <TextWaysList
        name={person.name}
        ways={ways}
        error={waysError}
        onRetry={reloadWays}
        chosen={way ? textWayKey(way) : null}
        onPick={(picked) => pickWay(textWayKey(picked))}
      />
    </section>
  );
}
