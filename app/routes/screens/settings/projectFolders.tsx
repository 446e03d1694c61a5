export { ProjectFoldersPage as default } from '~/settings/ProjectFoldersPage';
