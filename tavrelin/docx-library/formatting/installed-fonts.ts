/** Documents name fonts by their full names ("Arial Black"), the browser knows them by their families. */
import { captureException } from '../../common/report.ts';

/** Families by full name in lower case. */
export type Fonts = ReadonlyMap<string, string>;

interface LocalFont {
  readonly fullName: string;
  readonly family: string;
}

/** While the program starts, the browser puts this off for two seconds. */
export async function installedFonts(): Promise<Fonts> {
  try {
    const fonts = await (globalThis as unknown as { queryLocalFonts(): Promise<readonly LocalFont[]> }).queryLocalFonts();
    return new Map(fonts.map(({ fullName, family }) => [fullName.toLowerCase(), family]));
  } catch (error) {
    captureException('failed to query local fonts', { error });
    return new Map();
  }
}
