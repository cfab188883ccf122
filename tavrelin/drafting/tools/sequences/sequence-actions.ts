/** The commands of the sequences page. */
import type { ModelRange } from 'ckeditor5';
import { trustHTML } from '@ember/template';
import { Action, type ActionClass, type ActionInit } from '../../../../tolvenic/action.ts';
import type { SelectionManager } from '../../../../tolvenic/selection-manager.ts';
import type { Vorlane } from '../../../../tolvenic/page-services.ts';
import { inSteps } from '../../../common/in-steps.ts';
import type { SystemMessages } from '../../../common/status-message.ts';
import type { Sequence } from '../../../document-services/references/sequence.ts';
import type { SequencesService } from '../../../document-services/references/sequences-service.ts';
import { BaseModalAction, modalAction, type ModalHost } from '../../../editor/actions/modal-action.ts';
import type { RichTextEditor } from '../../../editor/create-editor.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import type { EditorService } from '../../../editor/editor-service.ts';
import { isAutoSyncMarkerName } from '../../../editor/marker-names.ts';
import { AddSequenceFeature } from './features/add-sequence-feature.gts';
import { convertSequenceCodes, convertSequenceSpacing, SequenceCodeTypes, type SequenceCodeType } from './codes/rewrite-paragraph-text.ts';
import { inOneLine, selectedLocation, selectedTextIn } from './selected-residues.ts';
import { shortLabel } from './sequence-names.ts';

export interface SequencesHost extends ModalHost, Pick<ServicesManager, 'inTurn'> {
  readonly sequences: SequencesService;
  readonly selectionManager: SelectionManager<Sequence>;
  /** Asks for the name of a new sequence, which the selected residues become. */
  readonly createSubsequence: (editor: RichTextEditor) => void;
}

type Init = SequencesHost &
  ActionInit & { readonly editorService: EditorService; readonly messageService: SystemMessages; readonly vorlane: Vorlane };

abstract class SequenceAction extends Action {
  protected readonly init: Init;

  constructor(init: Init) {
    super(init);
    this.init = init;
  }
}

abstract class BaseActionWithSelection extends SequenceAction {
  protected get selectionRange(): ModelRange | null {
    const { focusedEditor, selectionRange } = this.init.editorService;
    return focusedEditor && selectionRange;
  }
  protected get selectedText(): string {
    return selectedTextIn(this.selectionRange);
  }
}

class CreateSubsequenceAction extends BaseActionWithSelection {
  static readonly actionId = 'createSubsequence';

  override get isEnabled(): boolean {
    return !!this.selectedText;
  }

  exec(): void {
    const { selectionRange: range, selectedText: text } = this;
    const { editorService, messageService, sequences, createSubsequence } = this.init;
    const editor = editorService.focusedEditor?.editor;
    if (!editor || !range) return;
    const { model } = editor;
    if (text === selectedTextIn(model.createRangeIn(model.document.getRoot()!)))
      return void messageService.error('Cannot convert the entire sequence to a subsequence');
    const isCut = Array.from(model.markers.getMarkersIntersectingRange(range)).some(
      (marker) => isAutoSyncMarkerName(marker.name) && !range.containsRange(marker.getRange(), true),
    );
    if (isCut) return void messageService.error('Cannot create a sub-sequence that overlaps another sub-sequence');
    const same = sequences.sequences.find(({ listingText }) => inOneLine(listingText) === text);
    if (!same) return createSubsequence(editor);
    editor.execute('insertSequenceField', same.id, 'listing', { range });
    messageService.info(`Selection was linked to existing ${same.numberText}`);
  }
}

class AddSequenceFeatureAction extends BaseActionWithSelection {
  static readonly actionId = 'addSequenceFeature';

  override get isEnabled(): boolean {
    return this.init.selectionManager.selectedItems.length === 1;
  }

  exec(): void {
    const { editorService, selectionManager, vorlane } = this.init;
    const sequence = selectionManager.selectedItems[0]!;
    const model = editorService.focusedEditor?.editor.model;
    vorlane.render(AddSequenceFeature, {
      sequence,
      location: model ? selectedLocation(model, this.selectionRange, sequence.moleculeType) : '',
      onSave: (feature) => (sequence.features = [...sequence.features, feature]),
    });
  }
}

class DeleteSelectedSequencesAction extends BaseModalAction {
  static readonly actionId = 'deleteSelectedSequences';
  private readonly selectionManager: SelectionManager<Sequence>;

  constructor(init: Init) {
    super(init);
    this.selectionManager = init.selectionManager;
  }
  override get isEnabled(): boolean {
    return this.selectionManager.selectedItems.length > 1;
  }
  exec(): void {
    if (this.isEnabled) this.openModal('deleteSelectedSequences');
  }
}

const conversionNames: Readonly<Record<SequenceCodeType, readonly [from: string, to: string]>> = {
  SINGLE: ['three-letter', 'one-letter'],
  TRIPLE: ['one-letter', 'three-letter'],
};

abstract class ConvertSequenceCodesAction extends SequenceAction {
  abstract readonly codeType: SequenceCodeType;

  async exec(): Promise<void> {
    const unconverted: Sequence[] = [];
    await this.init.inTurn(() =>
      inSteps(proteinsOf(this.init), (sequence) => {
        if (convertSequenceCodes(sequence.listingDomContainer, this.codeType)) unconverted.push(sequence);
      }),
    );
    const [from, to] = conversionNames[this.codeType];
    const names = unconverted.map((sequence) => `'${shortLabel(sequence)}'`).join(', ');
    const rest = `<p>&nbsp;</p><p>There were unrecognized elements in the following sequences which were not converted: ${names}. These may be nucleotide sequences.</p>`;
    const body = `<p>All ${from} elements have been converted to ${to} elements.</p>${names && rest}`;
    this.init.messageService.info(trustHTML(body));
  }
}

abstract class ConvertSequenceSpacingAction extends SequenceAction {
  abstract readonly useSpaces: boolean;

  async exec(): Promise<void> {
    const convert = ({ listingDomContainer }: Sequence) => convertSequenceSpacing(listingDomContainer, this.useSpaces);
    await this.init.inTurn(() => inSteps(proteinsOf(this.init), convert));
    this.init.messageService.info(`All protein sequences have been converted to ${this.useSpaces ? '' : 'not '}use spaces.`);
  }
}

/** What is half typed counts. */
function proteinsOf({ sequences, editorService }: Init): readonly Sequence[] {
  editorService.flushChanges();
  return sequences.sequences.filter(({ moleculeType }) => moleculeType === 'PRT');
}

class ExportSequencesAction extends SequenceAction {
  static readonly actionId = 'exportSequences';

  override get isEnabled(): boolean {
    return this.init.sequences.sequences.length > 0;
  }

  async exec(): Promise<void> {
    const { sequences, editorService, openModal } = this.init;
    editorService.flushChanges();
    const invalidSequences: Sequence[] = [];
    await inSteps(sequences.sequences, (sequence) => {
      if (sequence.hasInvalidCodes) invalidSequences.push(sequence);
    });
    if (invalidSequences.length) openModal('cannotExportSequences', { invalidSequences });
    else openModal('exportSequences');
  }
}

export const sequenceActions: readonly ActionClass<Omit<Init, 'actionId'>>[] = [
  modalAction('addSequence'),
  CreateSubsequenceAction,
  AddSequenceFeatureAction,
  DeleteSelectedSequencesAction,
  modalAction('deleteAllSequences'),
  class extends ConvertSequenceCodesAction {
    static readonly actionId = 'convertSequencesToOneLetter';
    readonly codeType = SequenceCodeTypes.Single;
  },
  class extends ConvertSequenceCodesAction {
    static readonly actionId = 'convertSequencesToThreeLetter';
    readonly codeType = SequenceCodeTypes.Triple;
  },
  class extends ConvertSequenceSpacingAction {
    static readonly actionId = 'convertSequencesToUseSpaces';
    readonly useSpaces = true;
  },
  class extends ConvertSequenceSpacingAction {
    static readonly actionId = 'convertSequencesToNotUseSpaces';
    readonly useSpaces = false;
  },
  modalAction('editMoleculeTypes', 'openEditMoleculeTypesModal'),
  modalAction('importSequences'),
  ExportSequencesAction,
];
