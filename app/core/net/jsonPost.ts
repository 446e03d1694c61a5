/** A POST of JSON, for the requests that do not go through `apiRequest`. */
export const jsonPost = (body: object, headers?: Record<string, string>) => ({
  method: 'POST',
  headers: { ...headers, 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
});
