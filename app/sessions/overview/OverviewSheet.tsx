import type { ReactNode } from 'react';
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
