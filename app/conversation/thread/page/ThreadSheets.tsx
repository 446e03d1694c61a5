import { type ComponentType, lazy, Suspense } from 'react';
import { type ThreadSheet, useThreadPage } from './pageContext';

/** The props of a sheet of the page; everything else it reads from `useThreadPage`. */
export interface ThreadSheetProps<Name extends ThreadSheet['name']> {
  sheet: Extract<ThreadSheet, { name: Name }>;
  onClose: () => void;
}

/** Each sheet's code loads when it is first opened. */
const sheets: { [Name in ThreadSheet['name']]: ComponentType<ThreadSheetProps<Name>> } = {
  rename: lazy(() => import('~/conversation/menu/sheets/RenameThread')),
};

/** Shows the sheet that is open on a thread page. */
export function ThreadSheets<Name extends ThreadSheet['name']>({ sheet }: Pick<ThreadSheetProps<Name>, 'sheet'>) {
  const { openSheet } = useThreadPage();
  const Open: ComponentType<ThreadSheetProps<Name>> = sheets[sheet.name as Name];
  return (
    <Suspense>
      <Open sheet={sheet} onClose={() => openSheet(null)} />
    </Suspense>
  );
}
