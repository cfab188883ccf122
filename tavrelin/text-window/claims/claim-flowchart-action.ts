/** Draws the steps of a method claim, and of the claims above it, as a flowchart. */
import { claimToDrawingItems } from '../../document-services/claims/claim-to-drawing-items.ts';
import { loadDrawingFonts } from '../../drawings/canvas/load-fonts.ts';
import { ClaimAction } from './claim-action.ts';

export class FlowchartFromClaim extends ClaimAction {
  static readonly actionId = 'flowchartFromClaim';

  override get isEnabled(): boolean {
    const [claim, another] = this.selectedClaims;
    return claim?.type === 'method' && !another;
  }

  async exec(): Promise<void> {
    const { services, messageService } = this.host;
    const flowchart = claimToDrawingItems(this.selectedClaims[0]!);
    if (!flowchart?.items.length) return void messageService.error('This claim names no steps that could be drawn.');
    await loadDrawingFonts(); // its boxes are as high as their words
    const [figure] = services.drawings.generateFlowchart(flowchart).figures;
    messageService.success(`The flowchart has been drawn as ${figure!.defaultRendering.matchingText}.`);
  }
}
