export { AboutPage as default } from '~/settings/about/AboutPage';
