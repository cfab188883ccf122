/** A notable action of the user. Names are dotted paths that begin with "v2.", "V2.", "Pros.", "EPPros." or "review.". */
export interface UsageEvent {
  readonly event: string;
  readonly [property: string]: unknown;
}
