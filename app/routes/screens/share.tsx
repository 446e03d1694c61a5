export { SharePage as default } from '~/organiser/share/SharePage';
