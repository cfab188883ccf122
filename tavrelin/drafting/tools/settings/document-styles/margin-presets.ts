/** Page margins to choose from, in twips. */

export interface MarginsPreset {
  readonly name: string;
  readonly margins: PageMargins;
  /** The page number needs this distance from the edge, else it stands in a margin that must stay blank. */
  readonly leastHeader?: number;
}

export interface PageMargins {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

const preset = (name: string, top: number, bottom: number, left: number, right: number): MarginsPreset => ({
  name,
  margins: { top, bottom, left, right },
});

export const marginsPresets: readonly MarginsPreset[] = [
  preset('Smallest allowed by US, EP and PCT', 1134, 1134, 1418, 1134),
  preset('One inch', 1440, 1440, 1440, 1440),
  { ...preset('EP and PCT, page number above the text', 1701, 1134, 1418, 1134), leastHeader: 1133 },
  preset('Wide margin for notes', 1440, 1440, 2160, 1440),
];

/** The distances of header and footer do not count. */
export const findPreset = ({ top, bottom, left, right }: PageMargins): MarginsPreset | undefined =>
  marginsPresets.find(
    ({ margins }) => margins.top === top && margins.bottom === bottom && margins.left === left && margins.right === right,
  );
