/** Addresses of the application's other hosts. What they show may come from outside, so each is an origin of its own. */
export const appOrigin = (host: 'nimbrel' | 'rejection-navigator' | 'mediafile'): string => `https://${host}.kelvo.localhost`;

/** A picture of a saved document that is not open. */
export const mediaFileUrl = (path: string, hash: string): string => `${appOrigin('mediafile')}/?${new URLSearchParams({ path, hash })}`;
