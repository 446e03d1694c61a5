export { BridgesPage as default } from '~/devices/bridges/page/BridgesPage';
