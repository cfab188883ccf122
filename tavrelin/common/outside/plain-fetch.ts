/** The page's own fetch: for requests that must not carry the user's authorisation. */
export const plainFetch: typeof fetch = (input, options) => fetch(input, options);
