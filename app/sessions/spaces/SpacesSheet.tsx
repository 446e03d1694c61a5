/*
 * Shows a sheet in which spaces are ticked and unticked: the inbox and people on top, groups and
 * projects below, under tabs when both exist. The parent owns the chosen ids and gets a complete
 * new list through onChange; the sheet itself holds the search text, the tab, the view and the ids
 * touched so far. Each render groups the chips, narrows them by the search and lets listSpaces
 * hide and sort those of each kind before the rows are drawn.
 */
import { useState } from 'react';
import type { Space } from '~/core/sessions/reads/listAnswers';
import { useTranslate } from '~/i18n/runtime';
import { searchTest } from '~/lib/text';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Tabs } from '~/shell/ui/tabs/Tabs';
import { MailCount, SpaceCounts } from './counts';
import { SpaceFinder, SpacesTools } from './SpacesTools';
import { groupSpaceChips, type SpaceChip, spaceName } from './spaces';
import { listSpaces, readSpacesView, type SpaceKind, saveSpacesView, spaceKindLabels } from './spacesView';
import './spaces.css';

interface SpaceRowProps {
  chip: SpaceChip;
  name: string;
  mail: number;
  chosen: boolean;
  onToggle: () => void;
}

/** One space that can be ticked. */
const SpaceRow = ({ chip, name, mail, chosen, onToggle }: SpaceRowProps) => (
  <label className="space-row">
    <input type="checkbox" checked={chosen} onChange={onToggle} />
    <span className="space-row-name">{name}</span>
    <SpaceCounts tally={chip.tally} />
    {mail > 0 && <MailCount n={mail} />}
  </label>
);

interface SpacesSheetProps {
  chips: SpaceChip[];
  /** The ids of the chosen spaces. */
  chosen: string[];
  /** How much mail waits for a space. */
  mailOf?: (space: Space) => number;
  onChange: (ids: string[]) => void;
  onClose: () => void;
}

/**
 * Without a group or project there are no tools and so no search box; above this count, at 11
 * chips for instance, the sheet adds a box of its own.
 */
const manyChips = 10;

/** Lets the user choose the parts of their conversations that a list shows. */
export function SpacesSheet({ chips, chosen, mailOf, onChange, onClose }: SpacesSheetProps) {
  const t = useTranslate();
  const [find, setFind] = useState('');
  // Passed as a function, so the stored view is read on opening and not again on each render.
  const [view, setView] = useState(readSpacesView);
  // Starts with what was chosen on opening and only grows. listSpaces keeps these rows listed
  // after unticking, unless only chosen spaces are to show.
  const [touched, setTouched] = useState(chosen);

  const readers = {
    nameOf: ({ space }: SpaceChip) => spaceName(space, t),
    mailOf: ({ space }: SpaceChip) => mailOf?.(space) ?? 0,
    isChosen: ({ space }: SpaceChip) => chosen.includes(space.id),
    isTouched: ({ space }: SpaceChip) => touched.includes(space.id),
  };
  const isWanted = searchTest(find);
  const isFound = (chip: SpaceChip) => isWanted(readers.nameOf(chip));

  const groups = groupSpaceChips(chips);
  const general = groups.find(({ kind }) => kind === 'general')?.chips.filter(isFound) ?? [];
  // Both lists are kept: all decides which tab opens first, while shown feeds the rows and the tab
  // counts. A kind whose shown is empty keeps its tab.
  const sections = groups.flatMap(({ kind, chips: all }) =>
    kind === 'general' ? [] : [{ kind, all, shown: listSpaces(all.filter(isFound), view[kind], readers) }],
  );

  // Picked once, on opening: the first kind with a chosen space. With none chosen it stays
  // undefined, and the first section stands in for it.
  const [tab, setTab] = useState<SpaceKind | undefined>(
    () => sections.find(({ all }) => all.some(readers.isChosen))?.kind,
  );
  const open = sections.find(({ kind }) => kind === tab) ?? sections[0];
  const matching = sections.find(({ shown }) => shown.length > 0);
  // The search switches to the other kind's tab when only that has matches.
  const section = find.trim() && !open?.shown.length ? (matching ?? open) : open;
  // A blank search does not count as a failed one. The general spaces and both kinds must come up
  // empty, so a search that finds just the inbox shows no message.
  const nothingFound = find.trim() !== '' && !general.length && !matching;

  // An id may land in touched more than once, which does no harm because the list is only searched
  // with includes.
  const toggle = (id: string) => {
    setTouched([...touched, id]);
    onChange(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]);
  };
  const rows = (shown: SpaceChip[]) =>
    shown.map((chip) => (
      <SpaceRow
        key={chip.space.id}
        chip={chip}
        name={readers.nameOf(chip)}
        mail={readers.mailOf(chip)}
        chosen={readers.isChosen(chip)}
        onToggle={() => toggle(chip.space.id)}
      />
    ));

  return (
    <Sheet label={t('chats.spaces')} className="spaces-sheet" onClose={onClose}>
      {!section && chips.length > manyChips && <SpaceFinder text={find} onChange={setFind} />}
      {general.length > 0 && <div className="space-rows">{rows(general)}</div>}
      {sections.length > 1 && (
        <Tabs
          label={t('chats.spaces')}
          value={section?.kind}
          onChange={setTab}
          tabs={sections.map(({ kind, shown }) => ({
            value: kind,
            label: (
              <>
                {t(spaceKindLabels[kind])}
                {shown.some(readers.isChosen) && <span className="spaces-tab-dot" />}
              </>
            ),
            count: shown.length,
            testId: `spaces-tab-${kind}`,
          }))}
        />
      )}
      {section && (
        <section className="spaces-section" aria-label={t(spaceKindLabels[section.kind])}>
          {sections.length === 1 && <h3>{t(spaceKindLabels[section.kind])}</h3>}
          <SpacesTools
            kind={section.kind}
            view={view}
            setView={(next) => {
              setView(next);
              saveSpacesView(next);
            }}
            text={find}
            onChange={setFind}
          />
          <div className="space-rows">{rows(section.shown)}</div>
        </section>
      )}
      {nothingFound && <p role="status">{t('chats.spacesNone')}</p>}
      <KeyRow>
        <Key disabled={!chosen.length} onClick={() => onChange([])}>
          {t('chats.spacesClear')}
        </Key>
        <Key onClick={onClose}>{t('common.close')}</Key>
      </KeyRow>
    </Sheet>
  );
}
