/** Drafts what a figure shows at the caret of its detailed description: the method step by step, and its parts. */
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { EditorService } from '../../editor/editor-service.ts';

interface Init extends ActionInit {
  readonly editorService: EditorService;
  readonly services: Pick<ServicesManager, 'drawings'>;
}

export class GenerateFigureDescription extends Action {
  static readonly actionId = 'generateFigureDescription';
  private readonly init: Init;

  constructor(init: Init) {
    super(init);
    this.init = init;
  }

  private get editor() {
    return this.init.editorService.focusedEditor?.editor;
  }
  private get figure(): Figure | undefined {
    const locator = this.editor?.config.get('locator');
    const path = locator && 'path' in locator ? locator.path : undefined;
    return this.init.services.drawings.figures.find(({ detailedDescriptionPath }) => detailedDescriptionPath === path);
  }

  /** Without parts there is nothing to say. */
  override get isEnabled(): boolean {
    return this.figure?.nonFigureCells.some(({ partId }) => partId) ?? false;
  }
  exec(): void {
    this.figure?.insertDescription(this.editor!);
  }
}
