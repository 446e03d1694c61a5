import type { ReactNode } from 'react';
import { useNavigate } from 'react-router';
import { Sheet } from '~/shell/overlay/Sheet';
import '~/sessions/choiceSheet.css';

/** The frame of a sheet that lists other threads. */
export const OverviewSheet = ({
  title,
  onClose,
  children,
}: {
  title: string;
  onClose: () => void;
  children: ReactNode;
}) => (
  <Sheet label={title} className="choice-sheet" onClose={onClose}>
    {children}
  </Sheet>
);

/** Returns a function that closes a sheet and then goes to a page, passing a thread's title along if one is given. */
export function useOpenFromSheet(onClose: () => void) {
  const navigate = useNavigate();
  return (path: string, title?: string) => {
    onClose();
    void navigate(path, { state: title ? { title } : undefined });
  };
}
