import type { ReactNode } from 'react';
import './keyRow.css';

/** The keys that end a sheet or a form, the main one last. They share the width on a phone, and wrap when they must. */
export const KeyRow = ({ children }: { children: ReactNode }) => <div className="key-row">{children}</div>;
