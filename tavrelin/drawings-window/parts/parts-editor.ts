/** What the parts panel does to parts. Each command is one undo step; a new part is selected, and its name takes the focus. */
import { helpPages } from '../../../lib/service-interfaces/help-pages.ts';
import { ConfirmDialog } from '../../../tolvenic/confirm-dialog.gts';
import { ReorderStepsOperation, trackMoveParts } from '../../drawings/changes/move-parts.ts';
import { trackSetBySeriesNumberingOperation, trackSetManualNumberingOperation } from '../../drawings/changes/numbering-operations.ts';
import { trackPartChanges, type PartChange } from '../../drawings/changes/part-changes.ts';
import { AddPartsOperation } from '../../drawings/changes/part-operations.ts';
import { labelForFigure } from '../../drawings/figures/figure-numbers.ts';
import { figureGroupOfSeries, flowchartPartOrder } from '../../drawings/figures/flowchart-parts.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { DocumentPart, DocumentPartSeries } from '../../drawings/figures/parts-service.ts';
import type { NumberingScheme } from '../../drawings/figures/stored-parts.ts';
import type { PartLocation } from '../drag-contexts.ts';
import type { DrawingsUIController } from '../ui-controller.ts';
import { DuplicatePartsPopover } from './duplicate-parts-popover.gts';
import type { PartsHost } from './parts-host.ts';

interface PartsEditorHost extends PartsHost {
  readonly uiController: DrawingsUIController;
  readonly focusName: (part: DocumentPart) => void;
  /** Onto the sheet that is shown. */
  readonly addToCanvas?: ((parts: readonly DocumentPart[]) => void) | undefined;
  readonly findOnCanvas?: ((parts: readonly DocumentPart[]) => void) | undefined;
}

export class PartsEditor {
  readonly host: PartsEditorHost;

  constructor(host: PartsEditorHost) {
    this.host = host;
  }

  // New parts

  addPartToSeries = (series: DocumentPartSeries): void => this.record(series, [this.addPart(series, series.parts.length)]);

  addFigurePart = (series: DocumentPartSeries): void => {
    const part = this.addPart(series, 0);
    series.hasFigurePart = true;
    this.record(series, [part]);
  };

  /** Into its group, where it has one. */
  addPartAfter = (part: DocumentPart, sideEffects?: readonly PartChange[]): void => {
    const { series, group, isSubnumbered, numberingMode } = part;
    const isGrouped = isSubnumbered || group.parts.length > 1;
    const added = this.addPart(series, series.parts.indexOf(part) + 1);
    added.isGroupedWithPrevious = isGrouped;
    if (isGrouped) added.numberingMode = numberingMode;
    this.record(series, [added], sideEffects);
  };

  addGroupedPart = (part: DocumentPart): void => {
    const { group } = part;
    const change = () => {
      if (!group.isSubnumbered) group.numberingMode = 'subnumbered-nested';
    };
    this.addPartAfter(part, trackPartChanges(group.parts as readonly DocumentPart[], ['numberingMode'], change));
  };

  /** At the end of the figure's series, or for a new figure, which can't be undone. */
  duplicateParts = (sources: readonly DocumentPart[], figure?: Figure): void => {
    const { services } = this.host.uiController;
    const series = (figure ?? services.drawings.addSheet().figures[0]!).partSeries!;
    const copies = sources.map((source, index) => {
      const copy = this.addPart(series, series.parts.length);
      const { numberingMode, isSubnumbered } = source.group;
      copy.isGroupedWithPrevious = isSubnumbered && index > 0 && source.isGroupedWithPrevious;
      copy.numberingMode = numberingMode;
      copy.name = source.name;
      copy.increment = source.increment;
      return copy;
    });
    if (figure && copies.length) this.record(series, copies);
  };

  private addPart(series: DocumentPartSeries, index: number): DocumentPart {
    const previous = series.parts[index - 1];
    const part = series.createPart(index);
    if (previous) part.increment = previous.increment;
    this.host.uiController.partsSelectionManager.selectOneItem(part);
    this.host.focusName(part);
    return part;
  }

  private record(series: DocumentPartSeries, parts: readonly DocumentPart[], sideEffects?: readonly PartChange[]): void {
    this.host.undoStack.add(new AddPartsOperation(series, parts, sideEffects));
  }

  /** Asks for the figure first. */
  askToDuplicate = (sources: readonly DocumentPart[], { left, top }: DOMRect): void => {
    const { vorlane, services } = this.host;
    vorlane.render(DuplicatePartsPopover, {
      figures: services.drawings.figures,
      position: { x: left + 100, y: top - 100 },
      onChoose: (figure) => this.duplicateParts(sources, figure),
    });
  };

  // Order and numbers

  /** Steps of a flowchart that were put in another order stay there. */
  reorderCutParts = (parts: readonly DocumentPart[], { series, afterPart }: PartLocation): void => {
    const { uiController, undoStack, metrics } = this.host;
    const { services } = uiController;
    const place = afterPart ? series.parts.indexOf(afterPart) : -1;
    const after = series.parts.slice(0, place + 1).findLast((part) => !parts.includes(part)) ?? null; // it may be one of them
    const move = trackMoveParts(services, parts, series, after);
    const [root] = figureGroupOfSeries(series, services.drawings) ?? [];
    if (!root || root.isFlowchartAutoNumberingDisabled || !flowchartPartOrder(root)) return undoStack.add(move);
    undoStack.add(new ReorderStepsOperation(root, move));
    const isActiveFigure = root === uiController.activeFigure;
    metrics.trackEvent({ event: 'v2.drawings.sheet.disableFlowchartAutonumbering', isActiveFigure });
    root.isFlowchartAutoNumberingDisabled = true;
  };

  /** Asks first. */
  setManualNumbering = (series: DocumentPartSeries): void => {
    const label = this.labelOf(series);
    this.ask(
      `Switch ${label} to Manual Numbering Mode`,
      `Are you sure you want to switch ${label} to manually numbering parts?`,
      'manual',
      [series],
    );
  };
  setAutoNumbering = (series: DocumentPartSeries): void => {
    const label = this.labelOf(series);
    this.ask(`Switch ${label} to Autonumber Parts Mode`, `Are you sure you want to switch ${label} to autonumbering parts?`, 'by-series', [
      series,
    ]);
  };
  setAllManualNumbering = (): void =>
    this.ask(
      'Switch All to Manual Number Parts Mode',
      'Are you sure you want all figures to be set to manually numbering parts?',
      'manual',
      this.host.services.parts.seriesList,
    );
  setAllAutoNumbering = (): void =>
    this.ask(
      'Switch All to Autonumber Parts Mode',
      'Are you sure you want all figures to be set to autonumbering parts?',
      'by-series',
      this.host.services.parts.seriesList,
    );

  figureOf = (series: DocumentPartSeries): Figure | undefined => figureGroupOfSeries(series, this.host.services.drawings)?.[0];
  labelOf = (series: DocumentPartSeries): string => labelForFigure(this.figureOf(series));

  private ask(title: string, text: string, scheme: NumberingScheme, seriesList: readonly DocumentPartSeries[]): void {
    const [verb, track, learnMore] =
      scheme === 'manual'
        ? ['Manually Number Parts', trackSetManualNumberingOperation, helpPages.numberingModes]
        : ['Autonumber Parts', trackSetBySeriesNumberingOperation, helpPages.autonumbering];
    const onConfirm = () => {
      const operation = track(seriesList);
      if (operation) this.host.undoStack.add(operation);
    };
    this.host.vorlane.render(ConfirmDialog, { title, text, learnMore, verb, isHarmless: true, onConfirm });
  }
}
