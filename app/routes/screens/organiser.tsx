export { OrganiserPage as default } from '~/organiser/views/OrganiserPage';
