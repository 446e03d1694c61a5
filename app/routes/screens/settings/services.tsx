export { ServicesPage as default } from '~/settings/ServicesPage';
