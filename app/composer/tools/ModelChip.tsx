/*
 * Shows the current model on a chip and opens the sheet of models on a click. The chip holds only
 * whether the sheet is open; the choice itself belongs to the caller, and passes through to the
 * sheet with `onPick`.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';
import type { Model, ModelChoice } from './ModelSheet';
import { ToolChip } from './ToolChip';

/**
 * The sheet's code comes through this dynamic import; the import of its types above leaves nothing
 * at run time.
 */
const LazyModelSheet = lazyPart(async () => (await import('./ModelSheet')).ModelSheet);

/** Offered when the server lists no models. */
const defaultModels: Model[] = ['Opus', 'Sonnet', 'Haiku', 'Fable'].map((label) => ({
  id: label.toLowerCase(),
  label,
}));

interface ModelChipProps extends ModelChoice {
  models?: Model[];
  busy?: boolean;
}

/** Shows the model that a conversation uses, and offers the others. */
export function ModelChip({ models = [], busy, ...choice }: ModelChipProps) {
  const { value, none, noneNote } = choice;
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  useIdlePreload(LazyModelSheet.load);
  // A missing list and an empty one both lead to the defaults, whose ids are the labels in lower
  // case, such as "opus".
  const offered = models.length ? models : defaultModels;
  const current = offered.find(({ id }) => id === value);
  const title = t('composer.model');
  // An id that isn't offered takes the label of `none`, or else the title. This name goes into the
  // accessible label, while the chip then shows the title.
  const name = [current?.label ?? none ?? title, current?.provider].filter(Boolean).join(' · ');

  return (
    <>
      <ToolChip
        className="model-chip"
        busy={busy}
        aria-label={t('composer.modelIs', { label: name })}
        title={current?.note || noneNote || title}
        onClick={() => setOpen(true)}
      >
        {current ? name : title} <ChevronDown size="1em" aria-hidden />
      </ToolChip>
      {open && <LazyModelSheet {...choice} models={offered} onClose={() => setOpen(false)} />}
    </>
  );
}
