// Browser tests of components see the app's styles; those of plain rules need none.
import './styles.css';

export { render } from '~/lib/testing/render';
