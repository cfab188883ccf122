/** "3.36.3-r.999+42" without what follows the plus. A text without three numbers stays as it is. */
export function shortVersion(version: string): string {
  return /\d+\.\d+\.\d+(-[\w.-]+)?/.exec(version)?.[0] ?? version;
}
