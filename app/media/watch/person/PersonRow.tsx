/*
 * Shows a person as a media row with a round photo and the initial of the name inside the art;
 * pressing the name opens the person.
 */
import type { Id } from '~/lib/data/fields';
import { initialOf } from '~/media/sheets/profile/ProfilePhoto';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow } from '~/media/ui/rows/MediaRow';

interface PersonRowProps {
  person: { id: Id; name: string; photo: string };
  /** Their character, job or department. */
  sub: string;
  /**
   * Gets the id alone, without the name or photo the row was drawn from.
   */
  onOpen: (id: Id) => void;
}

export function PersonRow({ person: { id, name, photo }, sub, onOpen }: PersonRowProps) {
  return (
    <MediaRow
      art={
        <MediaArt src={photo} kind="person" shape="round" className="watch-poster">
          {initialOf(name)}
        </MediaArt>
      }
      title={name}
      titleKey={{ onClick: () => onOpen(id) }}
      sub={sub}
    />
  );
}
