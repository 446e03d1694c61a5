export { MediaPage as default } from '~/media/page/MediaPage';
