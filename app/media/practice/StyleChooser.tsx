/*
 * Walks a tree of styles and files a practice under one of them. A place in the tree is a path of
 * names from the top, with [] for the top itself. `StyleChooser` holds the level on screen: the
 * crumbs lead up, `OpenStyleKey` leads down, and neither saves anything. Choosing an option,
 * adding a name or resetting calls `onSave` at once; closing afterwards is up to the parent.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment, useState } from 'react';
import type { PracticeItem, StyleNode } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { sameJson } from '~/lib/data/records';
import { revealOpened } from '~/lib/dom/layout';
import { FailureNote } from '~/media/player/PlayerFailure';
import { Option, Options } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { Input } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { stylePathOf, stylePathText } from './practiceItems';
import { styleChildrenAt } from './views/styleTree';
import './styleChooser.css';

/** Leads one level down, into a style. */
export function OpenStyleKey({ name, onClick }: { name: string; onClick: () => void }) {
  const label = useTranslate()('media.practiceStyleOpen', { name });
  return (
    <Key look="icon" aria-label={label} title={label} onClick={() => onClick()}>
      <ChevronRight size="1em" aria-hidden />
    </Key>
  );
}

/** The way from all styles down to one; each step leads back up to it. */
export function StyleCrumbs({ path, onPath }: { path: string[]; onPath: (path: string[]) => void }) {
  const t = useTranslate();
  // For ['Yoga', 'Yin'] the steps are [], ['Yoga'] and ['Yoga', 'Yin'], so the first one leads
  // back to all styles from any depth.
  const steps = [[], ...path.map((_, at) => path.slice(0, at + 1))];
  // The last step is the level on screen and is therefore disabled. The empty step has no last
  // name, so it takes the label for all styles.
  return (
    <nav ref={revealOpened} className="style-crumbs" aria-label={t('media.practiceStyleCrumbs')}>
      {steps.map((step) => (
        <Fragment key={stylePathText(step)}>
          {step.length > 0 && <ChevronRight size="1em" aria-hidden />}
          <Button disabled={step.length === path.length} onClick={() => onPath(step)}>
            {step.at(-1) ?? t('media.practiceStyleAll')}
          </Button>
        </Fragment>
      ))}
    </nav>
  );
}

/**
 * Limits how deep the user can go. At ['Yoga'] the sum 1 + 1 is below 3, so its styles can be
 * opened; at ['Yoga', 'Yin'] 2 + 1 is not, so styles there can be chosen but not entered.
 */
const mostLevels = 3;
const longestName = 40;

interface StyleChooserProps {
  practice: PracticeItem;
  /**
   * Nodes are looked up by their names along the path, so names are what identifies a style among
   * its siblings.
   */
  tree: StyleNode[];
  /** Null resets the style to the one that the title suggests. */
  onSave: (path: string[] | null) => Promise<unknown>;
  onClose: () => void;
}

/** Moves a practice to another style of the tree, or to a new one. */
export function StyleChooser({ practice, tree, onSave, onClose }: StyleChooserProps) {
  const t = useTranslate();
  const current = stylePathOf(practice);
  // Starts one level above the present style, so that it shows as chosen among its siblings:
  // ['Yoga', 'Yin'] opens at ['Yoga']. Without a style the path stays [], the top level.
  const [level, setLevel] = useState(current.slice(0, -1));
  const [newName, setNewName] = useState('');
  const saving = useAction();
  // Undefined at the top. The option to file the practice right here is then left out, so an empty
  // path can't be saved through it.
  const levelName = level.at(-1);

  // Every way to save passes through this one action, so the options, the form and the reset key
  // all wait while one of them is under way.
  const save = (path: string[] | null) => saving.run('save', () => onSave(path));
  // Paths are built anew on each render, so the present style is recognised by content; comparing
  // the arrays by identity would never mark one as chosen.
  const option = (label: string, path: string[]) => (
    <Option radio label={label} chosen={sameJson(path, current)} waits={saving.busy} onClick={() => save(path)} />
  );

  // A new name goes under the level on screen, trimmed at both ends, and one of blanks alone keeps
  // the add key disabled. The reset key saves null and is offered only for a style that was set by
  // hand.
  return (
    <Sheet
      label={t('media.practiceStyleLabel')}
      className="style-chooser"
      title={t('media.practiceStyleTitle', { title: practice.title })}
      onClose={onClose}
    >
      <StyleCrumbs path={level} onPath={setLevel} />
      <Options role="radiogroup" label={t('media.practiceStyleLabel')}>
        {levelName && option(t('media.practiceStyleHere', { name: levelName }), level)}
        {styleChildrenAt(tree, level).map(({ name }) => (
          <Fragment key={name}>
            {option(name, [...level, name])}
            {level.length + 1 < mostLevels && <OpenStyleKey name={name} onClick={() => setLevel([...level, name])} />}
          </Fragment>
        ))}
      </Options>
      <Form busy={saving.busy} onSubmit={() => save([...level, newName.trim()])}>
        <Input
          value={newName}
          maxLength={longestName}
          aria-label={t('media.practiceStyleNew')}
          placeholder={levelName ? t('media.practiceStyleNewIn', { name: levelName }) : t('media.practiceStyleNewTop')}
          onChange={(event) => setNewName(event.target.value)}
        />
        <Key type="submit" disabled={!newName.trim()}>
          {t('media.practiceStyleAdd')}
        </Key>
      </Form>
      <FailureNote />
      <KeyRow>
        <Key onClick={() => onClose()}>{t('common.cancel')}</Key>
        {practice.style_custom && (
          <Key waits={saving.busy} onClick={() => save(null)}>
            {t('media.practiceStyleReset')}
          </Key>
        )}
      </KeyRow>
    </Sheet>
  );
}
