/** The product's name as text; inside an element of class `wordmark` its middle takes the accent colour. */
export const Wordmark = () => (
  <span className="name">
    Mi<span className="vor">vor</span>a
  </span>
);
