/*
 * Turns a place path into menu items: one step up, the current place, and the places one level
 * down with their counts. A step stores a new path through `places.set`; picking the current place
 * only reports `onPicked`.
 */
import { useTranslate } from '~/i18n/runtime';
import { MenuItem, MenuPart } from '~/shell/overlay/MenuItem';
import type { PlacePath } from './placePath';
import './placePathMenu.css';

/** The part of a filter menu that leads up and down a place path. */
export function PlacePathMenu({ places, onPicked }: { places: PlacePath; onPicked: () => void }) {
  const t = useTranslate();
  const { path, where, here, next } = places;
  // With no level above and none below there is nothing to choose.
  if (path.length === 0 && next.length === 0) return null;

  const pick = (picked: string[]) => {
    places.set(picked);
    onPicked();
  };
  // The parent's name: ["Norway", "Vestland"] gives "Norway". A path of one has no parent, so the
  // item up reads as everywhere.
  const above = path.at(-2);
  return (
    <MenuPart title="media.practiceWhereHead">
      {path.length > 0 && (
        <MenuItem onClick={() => pick(path.slice(0, -1))}>
          <span className="menu-mark" aria-hidden>
            ‹
          </span>
          {above ? t('media.practiceAllOf', { place: above }) : t('media.practiceEverywhere')}
        </MenuItem>
      )}
      <MenuItem chosen onClick={() => onPicked()}>
        {where || t('media.practiceEverywhere')} <small className="place-count">{here}</small>
      </MenuItem>
      {next.map(([place, count]) => (
        <MenuItem key={place} chosen={false} onClick={() => pick([...path, place])}>
          {place} <small className="place-count">{count}</small>
        </MenuItem>
      ))}
    </MenuPart>
  );
}
