/** How the lead lines of older drawings ran: an angle for each connector, counted clockwise from the top centre. */
interface LeadLineAngleTables {
  /**
   * Connector n has its angle at index n - 1. Angles are in degrees, with 90 pointing up and 0 to
   * the right.
   */
  readonly defaultAngles: readonly number[];
  /**
   * A shape that isn't listed here uses defaultAngles.
   */
  readonly customAnglesByShape: Readonly<Record<string, readonly number[] | undefined>>;
  /** Number of the connector of a number without a place. */
  readonly defaultDefault: number;
  /**
   * Used when an outside number has no stored place: radiotower starts at connector 3, whose own
   * angle is 0, while flowRight starts at connector 2 and takes 60 from the common list.
   */
  readonly customDefaultsByShape: Readonly<Record<string, number | undefined>>;
}

/**
 * turnNumberPlacesIntoAngles reads these while it converts old sheets, so a changed value would
 * place their numbers differently.
 */
export const leadLineAngleTables: LeadLineAngleTables = {
  defaultAngles: [90, 60, 30, 0, 330, 300, 270, 240, 210, 180, 150, 120],
  customAnglesByShape: {
    radiotower: [90, 45, 0, 0, 0, 315, 270, 225, 180, 180, 180, 135],
    bracketTop: [90, 67.5, 45, 22.5, 0, 330, 210, 180, 165, 150, 145, 120],
    bracketRight: [90, 70, 50, 30, 10, 350, 330, 310, 290, 270, 250, 120],
    bracketLeft: [90, 60, 300, 270, 240, 210, 200, 180, 160, 150, 150, 120],
    bracketBottom: [270, 292.5, 315, 337.5, 0, 30, 150, 180, 205, 220, 235, 250],
    triangleLeft: [90, 45, 0, 315, 270, 240, 210, 210, 180, 150, 120, 120],
    triangleRight: [90, 60, 60, 30, 0, 330, 300, 300, 270, 225, 180, 135],
    parenthesisLeft: [170, 150, 130, 110, 90, 70, 290, 270, 250, 230, 210, 190],
    parenthesisRight: [90, 70, 50, 30, 10, 350, 330, 310, 290, 270, 250, 120],
    collate: [90, 90, 0, 0, 0, 270, 270, 270, 180, 180, 180, 90],
    feedback: [90, 90, 60, 30, 0, 330, 300, 270, 270, 225, 180, 135],
  },
  defaultDefault: 4,
  customDefaultsByShape: {
    ...{ radiotower: 3, oneSidedBottom: 6, oneSidedLeft: 10, bracketRight: 2, bracketLeft: 2 },
    ...{ flowBottomRight: 8, flowRight: 2, flowLeft: 2, flowBottomLeft: 6, scanner: 3 },
  },
};
