import type { ReactNode } from 'react';
import { SheetHead } from '~/shell/overlay/SheetHead';

interface RepoBackHeadProps {
  title: string;
  meta?: ReactNode;
  onBack: () => void;
  onClose: () => void;
}

/** The head of a view that was opened from another. */
export const RepoBackHead = ({ meta, ...head }: RepoBackHeadProps) => (
  <SheetHead {...head} hint={meta} backTestId="git-back" />
);
