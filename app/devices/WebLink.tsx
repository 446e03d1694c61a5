import type { MouseEvent, ReactNode } from 'react';
import { isNative } from '~/core/device/bridge';
import { openExternal } from '~/core/native/links';
import { isWebAddress } from '~/core/native/webAddress';

interface WebLinkProps {
  url: string;
  className?: string;
  onOpen?: () => void;
  children?: ReactNode;
}

/** A link that opens outside the app, without a referrer. Anything but a web address stays text. */
export function WebLink({ url, className, onOpen, children = url }: WebLinkProps) {
  if (!isWebAddress(url)) return children;
  const open = (event: MouseEvent) => {
    onOpen?.();
    if (!isNative()) return;
    event.preventDefault();
    void openExternal(url);
  };
  return (
    <a href={url} className={className} target="_blank" rel="noreferrer" onClick={open}>
      {children}
    </a>
  );
}

/** A text that was split into plain parts and links. */
export const TextWithLinks = ({ parts }: { parts: { text: string; url?: string }[] }) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no identity but their position
  parts.map(({ text, url }, index) => (url ? <WebLink key={index} url={url} /> : text));
