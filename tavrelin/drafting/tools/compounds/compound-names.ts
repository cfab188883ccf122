/** How a compound is named in lists and messages. */
import type { Compound } from '../../../document-services/references/compound.ts';

type Named = Pick<Compound, 'number' | 'numberText' | 'internalReference'>;

/** "2 - ABC-1", or "2". */
export const getShortDisplay = ({ number, internalReference }: Named): string =>
  internalReference ? `${number} - ${internalReference}` : `${number}`;

/** "Compound 2 (ABC-1)", or "Compound 2". */
export const getLongDisplay = ({ numberText, internalReference }: Named): string =>
  internalReference ? `${numberText} (${internalReference})` : numberText;
