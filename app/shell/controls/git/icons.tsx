/*
 * Two decorative icons for git views, hidden from assistive technology.
 */
import { File, Folder } from 'lucide-react';
import './git.css';

export const FolderIcon = () => <Folder className="git-ico" fill="currentcolor" aria-hidden="true" />;
export const FileIcon = () => <File className="git-ico file" aria-hidden="true" />;
