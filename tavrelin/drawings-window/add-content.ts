/** Pictures, equations and tables: what the user chooses or writes before it stands on the sheet. Each is one undo step. */
import shellBridge from '../common/shell-bridge.ts';
import type { ElementAttributes, Point } from '../drawings/cells/cell-attributes.ts';
import type { ElementCell } from '../drawings/cells/cell.ts';
import { trackCellChangeOperation } from '../drawings/changes/cell-operations.ts';
import { readSvgPicture } from '../drawings/canvas/svg-picture.ts';
import { addImageToFigure, AddImgToFigError, type PictureKind } from '../drawings/exchange/figure-pictures.ts';
import { editFormula } from '../editor/formulas/edit-formula.ts';
import { mathmlToSvg } from '../editor/formulas/mathml-to-svg.ts';
import { AddTableDialog } from './add-table-dialog.gts';
import type { SheetPage } from './sheet-page.ts';

/**
 * Only the position is required; whoever creates the element may leave out the rest.
 */
export type NewElement = Readonly<Partial<ElementAttributes>> & { readonly position: Point };

const SVG = 'image/svg+xml';

export class AddContent {
  private readonly page: SheetPage;

  constructor(page: SheetPage) {
    this.page = page;
  }

  /** The user picks a file. */
  choosePicture = async (
    kind: Exclude<PictureKind, 'equation'>,
    attributes: NewElement = { position: this.page.centre },
  ): Promise<void> => {
    // No file comes back when the user picks none; then nothing is added.
    const file = await shellBridge.openImageFromFilesystem();
    if (file) await this.addImageFromBlob(kind, attributes, file);
  };
  addImage = (attributes: NewElement): Promise<void> => this.choosePicture('image', attributes);

  /** The position is the picture's centre; it lies wholly on the page. */
  addImageFromBlob = async (kind: PictureKind, attributes: NewElement, file: File): Promise<ElementCell | undefined> => {
    // Read before the first await, so the picture goes to the figure that was active at this call,
    // even if another is shown by the time it is stored.
    const { figure, services, onCellsAdded } = this.page;
    const store = (picture: File) => services.media.createMediaFile(picture);
    try {
      // The await is needed: if the promise were returned as it is, a rejection would pass by the
      // catch below.
      return await services.inTurn(async () => {
        const { cell } = await addImageToFigure(file, attributes, kind, store, figure);
        // Moved onto the page before onCellsAdded, so that whoever is told finds the cell in its
        // final position.
        figure.canvas.snapToCanvas(cell);
        onCellsAdded([cell]);
        return cell;
      });
    } catch (error) {
      // Only refusals that carry a message for the user are shown, and the result is then
      // undefined. Any other error goes on to the caller, as in placeStencil, which reports it.
      if (!(error instanceof AddImgToFigError)) throw error;
      this.page.systemMessage.error(error.displayMessage);
      return undefined;
    }
  };

  addEquation = async (attributes: NewElement): Promise<void> => {
    const equationData = await editFormula();
    if (!equationData) return;
    const file = new File([await mathmlToSvg(equationData, 'block')], 'equation.svg', { type: SVG });
    // The formula is stored on the element beside its picture, because editEquation opens the
    // editor with it later.
    await this.addImageFromBlob('equation', { ...attributes, equationData }, file);
  };

  /** Letters stay as large as they are. */
  editEquation = async (element: ElementCell): Promise<void> => {
    // Taken before the editor opens, so the change and its undo step belong to the page's figure
    // at the start, however long the user writes.
    const { figure, services, undoStack } = this.page;
    const equationData = await editFormula({ mathml: element.equationData });
    if (!equationData) return;
    const svg = await mathmlToSvg(equationData, 'block');
    const [before, after] = [element.svg, svg].map((text) => (text ? readSvgPicture(text) : undefined));
    // Keeps the ratio of shown to natural height. A picture 20 high that stands 30 high gives 1.5,
    // so a new one of 40 by 24 becomes 60 by 36. Without an earlier svg the new one keeps its
    // natural size.
    const scale = before ? element.size.height / before.height : 1;
    const change = () => {
      Object.assign(element, { svg, imageData: undefined, equationData });
      if (after) element.resize(after.width * scale, after.height * scale);
      // A longer formula may have grown past the edge of the page.
      figure.canvas.snapToCanvas(element);
    };
    // Names what change alters; size and position are there because of resize and snapToCanvas.
    // Keep the list in step with that function.
    const changed = ['svg', 'imageData', 'equationData', 'size', 'position'] as const;
    const operation = await services.inTurn(() => trackCellChangeOperation(figure, [element], changed, change));
    if (operation) undoStack.add(operation);
    // The size is counted in bytes through a Blob, which differs from the string's length once
    // there are characters beyond ASCII.
    this.page.metrics.trackEvent({
      event: 'V2.editEquation',
      location: 'drawing',
      contentType: SVG,
      size: new Blob([svg]).size,
    });
  };

  openTableDialog = (): void => {
    this.page.actionManager.vorlane.render(AddTableDialog, { onAdd: this.addTable });
  };

  /** Boxes without parts, as wide as the page allows and at most one stencil wide. */
  addTable = (columns: number, rows: number): void => {
    const { figure, paper, stickySettings, onCellsAdded } = this.page;
    const { x, y, width, height } = paper.pageMetrics.contentRect;
    // In a content area of 180 by 250, one column and two rows give boxes of 105 by 30; with four
    // columns the width falls to 45.
    const size = { width: Math.min(105, width / columns), height: Math.min(30, height / rows) };
    // Centres the whole table: those two boxes of 105 by 30 start 37.5 from the left and 95 from
    // the top of the content area.
    const start = { x: x + (width - size.width * columns) / 2, y: y + (height - size.height * rows) / 2 };
    // Made once outside the loop, so the boxes form one group.
    const groupID = crypto.randomUUID();
    const cells = Array.from({ length: columns * rows }, (_, index) => {
      // Fills row by row: with 3 columns, index 4 is column 1 of row 1, both counted from 0.
      const [column, row] = [index % columns, Math.floor(index / columns)];
      const position = { x: start.x + column * size.width, y: start.y + row * size.height };
      // The shape, position, size and group come after the sticky style, so they win over anything
      // of the same name in it.
      return figure.addElement(
        { ...stickySettings.elements.toObject(), shape: 'rectangle', position, size, groupID },
        { addToPart: false },
      );
    });
    onCellsAdded(cells);
  };
}
