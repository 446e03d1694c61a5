/*
 * Draws the two space controls of the chats: a strip with the kinds, the saved views and a key for
 * the space sheet, and a row of chips for the spaces already chosen. The choice itself lives in
 * the chats view, which is changed through setChatsKind and setChatsSpaces and comes back as the
 * view prop. Both controls count rows with the same tests, read from one shared store.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import type { Space } from '~/core/sessions/reads/listAnswers';
import { useSessionStates } from '~/core/sessions/reads/states';
import { chatRowTests } from '~/core/sessions/rows/rowTests';
import { seenVersion } from '~/core/sessions/seen/seen';
import { useTranslate } from '~/i18n/runtime';
import { liveReaders, useStore } from '~/lib/store';
import type { ListView } from '~/lists/model/listView';
import { chatsKindLabels } from '~/sessions/chats/chatsFilters';
import { chatsKinds, setChatsKind, setChatsSpaces } from '~/sessions/chats/chatsView';
import { SpaceCounts } from '~/sessions/spaces/counts';
import { SpacesSheet } from '~/sessions/spaces/SpacesSheet';
import { chosenSpacesText, mailOfSpaces, tallyChosenSpaces, tallySpaces } from '~/sessions/spaces/spaces';
import { FilterChip } from '~/shell/controls/ListToolsBar';
import { Key } from '~/shell/ui/Key';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import { SavedViews } from './SavedViews';

/**
 * Created once for the module, so that every component here reads the same store. It is tied to
 * seenVersion because the row tests depend on what has been seen as well as on the session states.
 */
const readers = liveReaders({ chatRowTests }, seenVersion);

/**
 * Joins the two inputs of the row tests, the session states and the readers store. As a hook it
 * has to run on every render of its caller, so the callers use it outside any condition.
 */
function useRowTests() {
  const states = useSessionStates(false);
  return useStore(readers).chatRowTests(states);
}

/**
 * A component of its own, so that the hook behind the counts runs only where counts are drawn.
 * KindsStrip can then leave it out when no space is chosen without breaking the order of its
 * hooks.
 */
const ChosenCounts = ({ ids, rows }: { ids: string[]; rows: SessionRow[] }) => (
  <SpaceCounts tally={tallyChosenSpaces(ids, rows, useRowTests())} />
);

interface SpacesProps {
  view: ListView;
  rows: SessionRow[];
  spaces: Space[];
}

/**
 * Adds the mail to what the chips need, since only the sheet shows it.
 */
interface KindsStripProps extends SpacesProps {
  /** How much agent mail waits in each project. */
  mail: Record<string, number>;
}

/**
 * Mounted only while the sheet is open, so the tally over all spaces is not computed before that.
 * Changes go straight to setChatsSpaces; closing the sheet neither applies nor undoes them.
 */
function SpacesChooser({ view, rows, spaces, mail, onClose }: KindsStripProps & { onClose: () => void }) {
  return (
    <SpacesSheet
      chips={tallySpaces(spaces, rows, useRowTests())}
      chosen={view.spaces}
      mailOf={mailOfSpaces(mail)}
      onChange={setChatsSpaces}
      onClose={onClose}
    />
  );
}

/** The header's strip in the list of chats: people or agents, the saved views, and the spaces. */
export function KindsStrip(props: KindsStripProps) {
  const { view, rows, spaces } = props;
  const t = useTranslate();
  // Local to the strip: leaving the strip also forgets an open sheet.
  const [choosing, setChoosing] = useState(false);
  // Decides both the lit state of the pill and whether it carries counts. The pill itself depends
  // on spaces, so with no spaces to offer it is missing even if some are chosen.
  const anyChosen = view.spaces.length > 0;
  return (
    <ScrollStrip className="kinds-strip">
      <div className="pills">
        <div className="kinds">
          {chatsKinds.map((kind) => (
            <Pill key={kind} on={kind === view.kind} onClick={() => setChatsKind(kind)}>
              {t(chatsKindLabels[kind])}
            </Pill>
          ))}
        </div>
        <SavedViews />
        {spaces.length > 0 && (
          <Pill
            on={anyChosen}
            data-testid="space-open"
            aria-haspopup="dialog"
            aria-label={t('common.labelled', {
              label: t('chats.spaces'),
              value: chosenSpacesText(view.spaces, spaces, t),
            })}
            onClick={() => setChoosing(true)}
          >
            {t('chats.spaces')}
            <ChevronDown size="1em" aria-hidden />
            {anyChosen && <ChosenCounts ids={view.spaces} rows={rows} />}
          </Pill>
        )}
        {choosing && <SpacesChooser {...props} onClose={() => setChoosing(false)} />}
      </div>
    </ScrollStrip>
  );
}

/** The chosen spaces, each with its counts and a key that drops it. */
export function SpaceChips({ view: { spaces: chosen }, rows, spaces }: SpacesProps) {
  const t = useTranslate();
  // This comes after the hook, which must run even when there is nothing to draw.
  if (!chosen.length) return null;
  // The Set gives each id one chip and so keeps the React keys unique. Dropping a chip filters out
  // every copy of its id: from a, b, a, clearing a leaves only b. The key that clears all needs
  // more than one entry in the choice.
  return (
    <div className="space-chips" data-testid="space-chips">
      {[...new Set(chosen)].map((id) => (
        <FilterChip
          key={id}
          label={chosenSpacesText([id], spaces, t)}
          onClear={() => setChatsSpaces(chosen.filter((other) => other !== id))}
        >
          <ChosenCounts ids={[id]} rows={rows} />
        </FilterChip>
      ))}
      {chosen.length > 1 && (
        <Key look="link" className="space-chips-clear" onClick={() => setChatsSpaces([])}>
          {t('chats.spacesClearAll')}
        </Key>
      )}
    </div>
  );
}
