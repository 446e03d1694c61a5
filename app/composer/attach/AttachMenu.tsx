/*
 * Offers the choice between files, a photo and a video in a popover at the paperclip. It holds no
 * state: the choice goes to callbacks of `AttachKey`, which close the menu before they open a
 * chooser or the camera.
 */
import { Camera, FolderOpen, Video } from 'lucide-react';
import type { RefObject } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';

interface AttachMenuProps {
  anchor: RefObject<HTMLElement | null>;
  onChoose: () => void;
  /**
   * The kind also decides which hidden input `AttachKey` falls back to when it can't use the
   * native camera.
   */
  onCapture: (kind: 'photo' | 'video') => void;
  onClose: () => void;
}

/** The paperclip's menu on a device with a camera. */
export function AttachMenu({ anchor, onChoose, onCapture, onClose }: AttachMenuProps) {
  const t = useTranslate();
  return (
    <PopoverMenu
      anchor={anchor}
      align="left"
      label={t('composer.attach')}
      className="attach-menu"
      testId="attach-menu"
      onClose={onClose}
    >
      <MenuItem autoFocus onClick={onChoose}>
        <FolderOpen size="1.2em" aria-hidden /> {t('composer.attachChoose')}
      </MenuItem>
      <MenuItem onClick={() => onCapture('photo')}>
        <Camera size="1.2em" aria-hidden /> {t('composer.attachPhoto')}
      </MenuItem>
      <MenuItem onClick={() => onCapture('video')}>
        <Video size="1.2em" aria-hidden /> {t('composer.attachVideo')}
      </MenuItem>
    </PopoverMenu>
  );
}
