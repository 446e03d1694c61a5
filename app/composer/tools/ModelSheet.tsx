/*
 * Lists the models as a menu and reports the id of the one picked. The sheet keeps no choice of
 * its own: the caller's `value` decides which entry is marked.
 */
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';

export interface Model {
  id: string;
  label: string;
  provider?: string;
  note?: string;
}

/**
 * The part of the props that the chip takes from its caller and passes on to the sheet unchanged.
 */
export interface ModelChoice {
  /** The chosen model's id; empty for the default. */
  value: string;
  /** The label of an extra entry that chooses the default model. */
  none?: string;
  noneNote?: string;
  onPick: (id: string) => void;
}

interface ModelSheetProps extends ModelChoice {
  models: Model[];
  onClose: () => void;
}

/** The models to choose from. */
export function ModelSheet({ models, value, none, noneNote, onPick, onClose }: ModelSheetProps) {
  const t = useTranslate();
  const title = t('composer.model');
  // Builds the default's entry and those of the models alike. The default has the id '', so an
  // empty `value` marks it as chosen. A model without a note shows its provider instead.
  const item = (id: string, label: string, note?: string) => (
    <MenuItem
      key={id}
      chosen={id === value}
      onClick={() => {
        // The sheet is told to close before the caller hears of the pick.
        onClose();
        onPick(id);
      }}
    >
      {label} {note && <small className="hint">{note}</small>}
    </MenuItem>
  );
  return (
    <Sheet label={title} className="action-sheet model-sheet" onClose={onClose}>
      <div className="action-list choice-menu" role="menu" aria-label={title}>
        {none !== undefined && item('', none, noneNote)}
        {models.map(({ id, label, note, provider }) => item(id, label, note || provider))}
      </div>
    </Sheet>
  );
}
