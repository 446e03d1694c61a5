import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { SheetHead } from '~/shell/overlay/SheetHead';
import { ToolChip } from './ToolChip';

interface Model {
  id: string;
  label: string;
  provider?: string;
  note?: string;
}

/** Offered when the server lists no models. */
const defaultModels: Model[] = ['Opus', 'Sonnet', 'Haiku', 'Fable'].map((label) => ({
  id: label.toLowerCase(),
  label,
}));

interface ModelChipProps {
  models?: Model[];
  /** The chosen model's id; empty for the default. */
  value: string;
  /** The label of an extra entry that chooses the default model. */
  none?: string;
  noneNote?: string;
  busy?: boolean;
  onPick: (id: string) => void;
}

/** Shows the model that a conversation uses, and offers the others. */
export function ModelChip({ models = [], value, none, noneNote, busy, onPick }: ModelChipProps) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const offered = models.length ? models : defaultModels;
  const current = offered.find(({ id }) => id === value);
  const title = t('composer.model');
  const name = [current?.label ?? none ?? title, current?.provider].filter(Boolean).join(' · ');

  const item = (id: string, label: string, note?: string) => (
    <MenuItem
      key={id}
      chosen={id === value}
      onClick={() => {
        setOpen(false);
        onPick(id);
      }}
    >
      {label} {note && <small className="hint">{note}</small>}
    </MenuItem>
  );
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
      {open && (
        <Sheet label={title} className="action-sheet model-sheet" onClose={() => setOpen(false)}>
          <SheetHead title={title} onClose={() => setOpen(false)} />
          <div className="action-list" role="menu" aria-label={title}>
            {none !== undefined && item('', none, noneNote)}
            {offered.map(({ id, label, note, provider }) => item(id, label, note || provider))}
          </div>
        </Sheet>
      )}
    </>
  );
}
