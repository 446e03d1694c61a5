/*
 * Shows the user's picture and lets them replace or remove it. A chosen file is decoded, cropped
 * to a square and shrunk in the browser, and only the resulting base64 text goes to `save`. The
 * first size that fits is used, so later steps serve only pictures that compress badly.
 */
import { type ChangeEvent, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { RowProps } from './ProfileRows';

/** Size and quality are reduced until the picture fits the server's limit. */
const steps = [
  { side: 384, quality: 0.85 },
  { side: 320, quality: 0.75 },
  { side: 256, quality: 0.7 },
];
/**
 * Counts base64 characters, not bytes: 60,000 of them hold about 45,000 bytes. The length must
 * stay below this number.
 */
const tooLong = 60_000;

async function loadPicture(file: Blob): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = url;
    // Waits until the size and pixels are available, and rejects if the file can't be decoded.
    await picture.decode();
    return picture;
  } finally {
    // Releases the file's URL on failure too; the decoded picture no longer needs it.
    URL.revokeObjectURL(url);
  }
}

/** The middle square of a picture as a small JPEG in base64. Throws when the file is no picture or stays too large. */
export async function scaleProfilePicture(file: Blob): Promise<string> {
  const picture = await loadPicture(file);
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('no drawing surface');

  const { naturalWidth: width, naturalHeight: height } = picture;
  // A picture of 4000 by 3000 gives a square of 3000, cut from 500 pixels in at the left and 0 at
  // the top.
  const square = Math.min(width, height);
  for (const { side, quality } of steps) {
    // Setting the size also clears the canvas, so each step draws afresh from the original.
    canvas.width = side;
    canvas.height = side;
    surface.drawImage(picture, (width - square) / 2, (height - square) / 2, square, square, 0, 0, side, side);
    // The base64 text follows the comma of the data URL; a missing part becomes '' and fails the
    // test below.
    const [, data = ''] = canvas.toDataURL('image/jpeg', quality).split(',');
    if (data && data.length < tooLong) return data;
  }
  throw new Error('the picture stays too large');
}

/** The user's picture, to add, change or take away. */
export function ProfilePhoto({ account, profile }: Pick<RowProps, 'account' | 'profile'>) {
  const t = useTranslate();
  const choice = useRef<HTMLInputElement>(null);
  const { saving, save, report } = account;
  const { picture, username } = profile;
  const changeLabel = picture ? 'profile.photoChange' : 'profile.photoAdd';

  const change = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Must be read before the input is reset, which empties its file list.
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    if (!file) return;
    report();
    // Any failure becomes '', so an unreadable file and one that stays too large get the same
    // message.
    const data = await scaleProfilePicture(file).catch(() => '');
    if (data) await save({ action: 'picture', data });
    else report(t('profile.photoBad'));
  };
  return (
    <div className="profile-photo">
      {picture ? (
        <img className="profile-picture" src={picture} alt="" referrerPolicy="no-referrer" />
      ) : (
        <span className="profile-initial" aria-hidden="true">
          {[...username][0]?.toUpperCase()}
        </span>
      )}
      <Key
        busy={saving === 'picture'}
        waits={saving !== undefined}
        data-testid="profile-photo-change"
        onClick={() => choice.current?.click()}
      >
        {t(saving === 'picture' ? 'profile.saving' : changeLabel)}
      </Key>
      <input ref={choice} type="file" accept="image/*" hidden data-testid="profile-photo-file" onChange={change} />
      {picture && (
        <Key look="quiet" waits={saving !== undefined} onClick={() => save({ action: 'remove_picture' })}>
          {t(saving === 'remove_picture' ? 'profile.saving' : 'profile.photoRemove')}
        </Key>
      )}
    </div>
  );
}
